import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { asideName } from '../files/aside-name.ts'
import { atomicWrite } from '../files/atomic-write.ts'
import { fileExists } from '../files/file-exists.ts'
import { renameWithRetrySync } from '../files/rename-with-retry.ts'
import type { ProtectedStorage } from './protected-storage.ts'

const ALGORITHM = 'aes-256-gcm'
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

export interface KeyFileStorage extends ProtectedStorage {
  /** Brings the key back if somebody has deleted its file since we read it. */
  keep(): void
  /** The file was there when we started, but held no key. What it has protected is lost to us. */
  wasDamaged(): boolean
  /** Leaves a damaged file to whoever can rescue the key from it, and makes room for a new one. */
  putAside(): void
}

/**
 * Stands in where the system keeps no keys for us: a random key in a file that only the owner can read. It keeps
 * secrets out of searches, screenshots and shared settings files, not away from other programs of the same user.
 */
export function createKeyFileStorage(keyPath: string): KeyFileStorage {
  let key: Buffer | undefined
  let isDamaged = false

  function loadKey(): Buffer | undefined {
    if (!key && fileExists(keyPath)) {
      const stored = Buffer.from(readFileSync(keyPath, 'utf8'), 'base64')
      if (stored.length === KEY_BYTES) key = stored
      else isDamaged = true
    }
    return key
  }

  function putAside(): void {
    if (isDamaged && !key && fileExists(keyPath)) renameWithRetrySync(keyPath, asideName(keyPath, Date.now()))
  }

  function createKey(): Buffer {
    putAside()
    key = randomBytes(KEY_BYTES)
    atomicWrite(keyPath, key.toString('base64'))
    return key
  }

  return {
    wasDamaged: () => isDamaged,
    putAside,
    keep() {
      if (key && !fileExists(keyPath)) atomicWrite(keyPath, key.toString('base64'))
    },
    isAvailable: () => true,
    encrypt(text) {
      const nonce = randomBytes(NONCE_BYTES)
      const cipher = createCipheriv(ALGORITHM, loadKey() ?? createKey(), nonce)
      const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([nonce, cipher.getAuthTag(), encrypted]).toString('base64')
    },
    decrypt(stored) {
      const known = loadKey()
      if (!known) throw new Error('There is no key file.')
      const bytes = Buffer.from(stored, 'base64')
      const decipher = createDecipheriv(ALGORITHM, known, bytes.subarray(0, NONCE_BYTES), {
        authTagLength: TAG_BYTES,
      })
      decipher.setAuthTag(bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES))
      return (
        decipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8')
      )
    },
  }
}
