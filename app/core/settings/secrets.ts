import type { JsonRecord } from '#contracts/readers.ts'
import { tolerate } from '../tolerate.ts'
import type { KeyFileStorage } from './key-file-storage.ts'
import type { ProtectedStorage } from './protected-storage.ts'

/** The settings that never lie on disk as plain text, by their key. */
const SECRET_KEYS = ['tiktokSessionId', 'apiKey', 'oauthToken']
/** Tells a protected value from the plain text of an older or hand-edited file. */
const MARK = 'zintra-protected:'

/** Finds them in any text that looks like settings, in a damaged or cut-off file too. */
const SECRET_IN_TEXT = new RegExp(`("(?:${SECRET_KEYS.join('|')})"\\s*:\\s*")((?:[^"\\\\]|\\\\.)+)`, 'g')

export interface Secrets {
  /** The best storage there is now. It also reads what the other one has protected. */
  storage: ProtectedStorage
  /** The text of a settings file, fit for the disk. Values that are protected already stay as they are. */
  protect(text: string): string
  reveal(settings: JsonRecord): Revealed
  /** The patch without the empty texts that readers saw in place of stored secrets. Null still clears one. */
  withoutWithheld(patch: JsonRecord, stored: JsonRecord): JsonRecord
  /** Before that, what can't be decrypted may still become readable. */
  systemIsReady(): boolean
  useSystemStorage(storage: ProtectedStorage): void
  /** What they are protected with has to stay as long as they do. */
  keepKey(): void
}

export interface Revealed {
  /** A copy with the secrets in plain text, or empty where they can't be decrypted. */
  settings: JsonRecord
  /** The keys of those. */
  withheld: string[]
}

/** `keyFile` serves until the system's storage is ready, and where there is none. `onKeyLost` is told once. */
export function createSecrets(keyFile: KeyFileStorage, onKeyLost: () => void): Secrets {
  let system: ProtectedStorage | null = null
  let isKeyLost = false
  const systemIsReady = () => system?.isAvailable() === true

  const storage: ProtectedStorage = {
    isAvailable: () => true,
    encrypt: text => (system && systemIsReady() ? system : keyFile).encrypt(text),
    decrypt(stored) {
      try {
        if (system && systemIsReady()) return system.decrypt(stored)
      } catch {
        // The key file may have protected it.
      }
      try {
        return keyFile.decrypt(stored)
      } catch (error) {
        // Until the system's storage is here, it may still turn out to have them.
        if (system && keyFile.wasDamaged() && !isKeyLost) {
          isKeyLost = true
          tolerate('putting the damaged key file aside', keyFile.putAside)
          onKeyLost()
        }
        throw error
      }
    },
  }

  function encrypt(text: string): string {
    return JSON.stringify(MARK + storage.encrypt(text)).slice(1, -1)
  }

  function decrypt(stored: string): string | undefined {
    try {
      return JSON.parse(`"${storage.decrypt(stored)}"`)
    } catch {
      return undefined
    }
  }

  function reveal(settings: JsonRecord): Revealed {
    const withheld: string[] = []
    const revealed = JSON.parse(JSON.stringify(settings), (key, value) => {
      if (!SECRET_KEYS.includes(key) || typeof value !== 'string' || !value.startsWith(MARK)) return value
      const text = decrypt(value.slice(MARK.length))
      if (text === undefined) withheld.push(key)
      return text ?? ''
    })
    return { settings: revealed, withheld }
  }

  return {
    storage,
    protect: text =>
      text.replace(SECRET_IN_TEXT, (match, before: string, value: string) =>
        // With the escapes that it has in the file: a damaged text could not be parsed.
        value.startsWith(MARK) ? match : before + encrypt(value),
      ),
    reveal,
    withoutWithheld(patch, stored) {
      const { withheld } = reveal(stored)
      if (withheld.length === 0) return patch
      return JSON.parse(JSON.stringify(patch), (key, value) =>
        withheld.includes(key) && value === '' ? undefined : value,
      )
    },
    systemIsReady,
    useSystemStorage(storage) {
      system = storage
    },
    keepKey: keyFile.keep,
  }
}
