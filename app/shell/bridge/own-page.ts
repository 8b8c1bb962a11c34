import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { SHELL_PAGES_DIR } from '../../core/paths.ts'

/** A window of ours can be led to a foreign page, by a dropped link for example. The bridge doesn't serve that one. */
export function isOwnPage(address: string): boolean {
  return address.startsWith('file:') && dirname(fileURLToPath(address)) === SHELL_PAGES_DIR
}
