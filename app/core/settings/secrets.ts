import type { JsonRecord } from '../../contracts/settings/values.ts'
import type { ProtectedStorage } from './protected-storage.ts'

/** The settings that never lie on disk as plain text, by their key. */
const SECRET_KEYS = ['tiktokSessionId', 'apiKey', 'oauthToken']
/** Tells a protected value from the plain text of an older or hand-edited file. */
const MARK = 'zintra-protected:'

/** Finds them in any text that looks like settings, in a damaged or cut-off file too. */
const SECRET_IN_TEXT = new RegExp(`("(?:${SECRET_KEYS.join('|')})"\\s*:\\s*")((?:[^"\\\\]|\\\\.)+)`, 'g')

export interface Secrets {
  /** The text of a settings file, fit for the disk. Values that are protected already stay as they are. */
  protect(text: string): string
  /**
   * A copy with the secrets in plain text. One that can't be decrypted reads as empty; the copy is `final` unless
   * that may still change because the system's storage is not ready yet.
   */
  reveal(settings: JsonRecord): { settings: JsonRecord; final: boolean }
  useSystemStorage(storage: ProtectedStorage): void
}

/** `keyFile` serves until the system's storage is ready, and where there is none. */
export function createSecrets(keyFile: ProtectedStorage): Secrets {
  let system: ProtectedStorage | null = null
  const systemIsReady = () => system?.isAvailable() === true

  function encrypt(text: string): string {
    const storage = system && systemIsReady() ? system : keyFile
    return JSON.stringify(MARK + storage.encrypt(text)).slice(1, -1)
  }

  function decrypt(stored: string): string | undefined {
    for (const storage of [system, keyFile]) {
      try {
        if (storage?.isAvailable()) return JSON.parse(`"${storage.decrypt(stored)}"`)
      } catch {
        // The other storage may have protected it.
      }
    }
    return undefined
  }

  return {
    protect: text =>
      text.replace(SECRET_IN_TEXT, (match, before: string, value: string) =>
        // With the escapes that it has in the file: a damaged text could not be parsed.
        value.startsWith(MARK) ? match : before + encrypt(value),
      ),
    reveal(settings) {
      let final = true
      const revealed = JSON.parse(JSON.stringify(settings), (key, value) => {
        if (!SECRET_KEYS.includes(key) || typeof value !== 'string' || !value.startsWith(MARK)) return value
        const text = decrypt(value.slice(MARK.length))
        if (text === undefined && !systemIsReady()) final = false
        return text ?? ''
      })
      return { settings: revealed, final }
    },
    useSystemStorage(storage) {
      system = storage
    },
  }
}
