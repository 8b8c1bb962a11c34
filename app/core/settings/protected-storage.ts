/** Encrypts short texts for the person who is signed in to this computer. */
export interface ProtectedStorage {
  isAvailable(): boolean
  encrypt(text: string): string
  /** Throws when the text was encrypted elsewhere or has been changed. */
  decrypt(stored: string): string
}
