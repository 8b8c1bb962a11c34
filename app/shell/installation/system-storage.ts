import type { ProtectedStorage } from '#core/settings/protected-storage.ts'
import { safeStorage } from '#desktop/index.ts'

/** The key store of the operating system, which gives our secrets to the person who is signed in and nobody else. */
export const systemStorage: ProtectedStorage = {
  isAvailable: () => safeStorage.isEncryptionAvailable(),
  encrypt: text => safeStorage.encryptString(text).toString('base64'),
  decrypt: stored => safeStorage.decryptString(Buffer.from(stored, 'base64')),
}
