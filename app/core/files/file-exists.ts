import { statSync } from 'node:fs'

/**
 * Unlike `existsSync` it throws when the file can't be looked at (a network drive that is away, a locked file).
 * Taken for missing, it would be replaced by a new one.
 */
export function fileExists(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false }) !== undefined
}
