import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG_DIR } from '../../core/paths.ts'

/** What entitles the application to take the port back. Made on this machine, never logged. */
export const TOKEN_PATH = join(CONFIG_DIR, 'overlay-host.token')

export function readToken(): string | null {
  try {
    return readFileSync(TOKEN_PATH, 'utf8').trim() || null
  } catch {
    return null
  }
}

export function ensureToken(): string {
  const existing = readToken()
  if (existing) return existing
  const token = randomBytes(24).toString('hex')
  mkdirSync(dirname(TOKEN_PATH), { recursive: true, mode: 0o700 })
  writeFileSync(TOKEN_PATH, token, { mode: 0o600 })
  return token
}
