import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createKeyFileStorage } from './key-file-storage.ts'
import type { ProtectedStorage } from './protected-storage.ts'
import { createSettingsStore } from './store.ts'

const COOKIE = 'c00kie-"with\\escapes"-ü'
const KEY = 'euler_key'
const TOKEN = 'oauth:t0ken'
const SECRETS = { tiktokSessionId: COOKIE, tiktokSign: { apiKey: KEY }, twitch: { oauthToken: TOKEN } }

let folder: string
const open = () => createSettingsStore({ configDir: folder })
const files = () => readdirSync(folder).map(name => readFileSync(join(folder, name), 'utf8'))

/** Stands for the system's own storage, which only the running application reaches. */
function systemStorage(): ProtectedStorage & { ready: boolean } {
  const inner = createKeyFileStorage(join(folder, '..', 'outside.key'))
  const storage = { ...inner, ready: true, isAvailable: () => storage.ready }
  return storage
}

function expectNoSecretOnDisk(): void {
  for (const text of files()) {
    for (const secret of [KEY, TOKEN, 'c00kie']) expect(text).not.toContain(secret)
  }
}

beforeEach(() => {
  const root = mkdtempSync(join(tmpdir(), 'zintra-secrets-'))
  folder = join(root, 'config')
  vi.spyOn(console, 'warn').mockReturnValue()
  onTestFinished(() => {
    vi.restoreAllMocks()
    rmSync(root, { recursive: true })
  })
})

it('gives secrets back but leaves none of them findable on disk', () => {
  const saved = open().updateSettings(SECRETS)
  expect(saved).toMatchObject(SECRETS)
  open().updateSettings({ port: 3001 })
  expect(open().getSettings()).toMatchObject(SECRETS)
  expectNoSecretOnDisk()
  if (process.platform !== 'win32') expect(statSync(join(folder, '.settings.key')).mode & 0o777).toBe(0o600)
})

it('protects the plain text of an older file, of its backup and of damaged copies', () => {
  open().ensureSettingsFile()
  const path = join(folder, 'settings.json')
  const text = JSON.stringify(SECRETS, null, 2)

  writeFileSync(path, text)
  expect(open().updateSettings()).toMatchObject(SECRETS)
  expectNoSecretOnDisk()

  // Cut off in the middle of a secret, beside a backup that an older release wrote.
  writeFileSync(path, text.slice(0, text.indexOf(TOKEN) + 8))
  writeFileSync(`${path}.bak`, text)
  writeFileSync(`${path}.corrupt-2020`, text)
  const store = open()
  expect(store.getSettings()).toMatchObject(SECRETS)
  store.setProtectedStorage(systemStorage())
  expectNoSecretOnDisk()
  expect(store.getSettings()).toMatchObject(SECRETS)
})

it('keeps what it cannot decrypt yet, through reads and writes, until the system is ready', () => {
  const system = systemStorage()
  const first = open()
  first.setProtectedStorage(system)
  first.updateSettings(SECRETS)

  system.ready = false
  const store = open()
  expect(store.getSettings().tiktokSessionId).toBe('')
  store.setProtectedStorage(system)
  expect(store.getSettings().tiktokSessionId).toBe('')
  store.updateSettings(store.getSettingsCopy())
  store.updateSettings({ twitch: { oauthToken: 'new-token' } })
  expect(files().join()).not.toContain('new-token')

  system.ready = true
  expect(store.getSettings()).toMatchObject({ ...SECRETS, twitch: { oauthToken: 'new-token' } })
  store.updateSettings({ tiktokSessionId: '' })
  expect(store.getSettings().tiktokSessionId).toBe('')

  system.ready = false
  store.updateSettings({ tiktokSign: { apiKey: null } })
  system.ready = true
  expect(store.getSettings().tiktokSign.apiKey).toBeNull()
})

it('still has the good backup after a repair that was cut short', () => {
  open().ensureSettingsFile()
  const path = join(folder, 'settings.json')
  writeFileSync(path, 'damaged')
  writeFileSync(`${path}.bak`, JSON.stringify(SECRETS))

  const failing = { ...systemStorage(), encrypt: () => expect.unreachable('stopped here') }
  const store = createSettingsStore({ configDir: folder, protectedStorage: failing })
  expect(() => store.getSettings()).toThrow('stopped here')
  expect(open().getSettings()).toMatchObject(SECRETS)
})

it('says once that the damaged key file has cost the secrets, and keeps it for a rescue', () => {
  open().updateSettings(SECRETS)
  const path = join(folder, '.settings.key')
  const damaged = readFileSync(path, 'utf8').slice(0, 20)
  writeFileSync(path, damaged)

  const store = open()
  // The system's own storage may turn out to have them.
  expect([store.getSettings().tiktokSessionId, store.consumeKeyLoss()]).toEqual(['', false])
  store.updateSettings({ twitch: { oauthToken: 'entered again' } })
  store.setProtectedStorage()
  expect(store.getSettings()).toMatchObject({ tiktokSessionId: '', twitch: { oauthToken: 'entered again' } })
  expect([store.consumeKeyLoss(), store.consumeKeyLoss()]).toEqual([true, false])
  const aside = readdirSync(folder).filter(name => name.startsWith('.settings.key.corrupt-'))
  expect(aside.map(name => readFileSync(join(folder, name), 'utf8'))).toEqual([damaged])

  const next = open()
  next.setProtectedStorage()
  expect([next.getSettings().twitch.oauthToken, next.consumeKeyLoss()]).toEqual(['entered again', false])
})

it('refuses what was encrypted with another key or changed since', () => {
  const storage = createKeyFileStorage(join(folder, 'a.key'))
  const stored = storage.encrypt('text')
  expect(createKeyFileStorage(join(folder, 'a.key')).decrypt(stored)).toBe('text')
  expect(storage.encrypt('text')).not.toBe(stored)

  const changed = Buffer.from(stored, 'base64')
  changed[changed.length - 1]! ^= 1
  expect(() => storage.decrypt(changed.toString('base64'))).toThrow()
  const other = createKeyFileStorage(join(folder, 'b.key'))
  other.encrypt('text')
  expect(() => other.decrypt(stored)).toThrow()
})
