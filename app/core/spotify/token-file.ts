import { rmSync } from 'node:fs'
import { recordOf, textOf } from '#contracts/readers.ts'
import { createStateFile } from '../files/state-file.ts'
import type { ProtectedStorage } from '../settings/protected-storage.ts'

export interface Tokens {
  /** Tokens are renewed under the id that they were given to, whatever the settings say by now. */
  clientId: string
  accessToken: string
  refreshToken: string
  expiresAt: number
}

export type TokenFile = ReturnType<typeof createTokenFile>

export function createTokenFile(path: string, storage: ProtectedStorage) {
  const file = createStateFile<{ protected: string }>(path)
  return {
    /** Undefined when nobody is signed in, or the file can't be read. */
    read(): Tokens | undefined {
      try {
        const stored = file.read()
        if (stored === undefined) return undefined
        const tokens: Tokens = JSON.parse(storage.decrypt(textOf(recordOf(stored).protected)))
        return tokens.refreshToken ? tokens : undefined
      } catch {
        console.warn('[SPOTIFY] The stored sign-in could not be read.')
        return undefined
      }
    },
    write: (tokens: Tokens): void => file.write({ protected: storage.encrypt(JSON.stringify(tokens)) }),
    remove: (): void => rmSync(path, { force: true }),
  }
}
