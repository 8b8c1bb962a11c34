import { createHmac, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG_DIR, USER_DIR } from '#core/paths.ts'

/**
 * What entitles the application to take the port back. Made on this machine, never logged. It is the user's and not the
 * copy's, so that a new download gets the port from the host of an old one.
 */
export const TOKEN_PATH = join(USER_DIR, 'overlay-host.token')
/** Older versions have one of their own. It does nothing but move the port between them and this one. */
export const OLD_TOKEN_PATH = join(CONFIG_DIR, 'overlay-host.token')

/** The answer to a challenge in the query of `/__host/health`. */
export const PROOF_HEADER = 'x-zintra-host-proof'

export function readToken(path = TOKEN_PATH): string | null {
  try {
    return readFileSync(path, 'utf8').trim() || null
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

/** Shows that the host on this port knows the token. With the port, so that no other program can borrow the answer. */
export function proveToken(token: string, port: number, challenge: string): string {
  return createHmac('sha256', token).update(`${port} ${challenge}`).digest('hex')
}
