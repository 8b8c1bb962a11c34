import type { ParsedSocial } from '#contracts/socials/links.ts'
import { nameFor } from '#contracts/socials/platforms.ts'

/** What to say of a link that belongs to another platform than its field; nothing otherwise. */
export function mismatchOf(parsed: ParsedSocial | undefined, platform: string): string {
  if (!parsed?.platform || parsed.platform === platform) return ''
  return `That looks like a ${nameFor(parsed.platform)} link.`
}
