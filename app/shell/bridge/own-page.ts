import { dirname, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import { SHELL_PAGES_DIR } from '#core/paths.ts'

/** A window of ours can be led to a foreign page, by a dropped link for example. The bridge doesn't serve that one. */
export function isOwnPage(address: string): boolean {
  if (!address.startsWith('file:')) return false
  // Not compared as text: Windows takes "c:" and "C:" for the same, and the browser always writes the large letter.
  return relative(SHELL_PAGES_DIR, dirname(fileURLToPath(address))) === ''
}
