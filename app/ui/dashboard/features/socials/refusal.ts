import { SOCIALS_HANDLE_MAX } from '#contracts/settings/socials-overlay.ts'
import type { ParsedSocial } from '#contracts/socials/links.ts'
import { clean, nameFor } from '#contracts/socials/platforms.ts'

/** Why a text can't go into the field of a platform: it links to another one, or would be cut. Nothing if it can. */
export function refusalOf(parsed: ParsedSocial | undefined, platform: string): string {
  if (!parsed) return ''
  if (parsed.platform && parsed.platform !== platform)
    return `That looks like a ${nameFor(parsed.platform)} link.`
  const isCut = clean(parsed.handle) !== parsed.handle
  return isCut ? `That is too long. ${SOCIALS_HANDLE_MAX} characters fit on the overlay.` : ''
}
