import { randomBytes } from 'node:crypto'
import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { rename } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { call } from '#test/http-call.ts'
import { SIGNED_IN } from '#test/live-room/join.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { manifestOf, stallHalfway, startPackBackend, withChangedByte } from '#test/path-pack/backend.ts'
import { createDataRoot, startApplication, stop } from '#test/programs.ts'
import { settings } from '../../settings/store.ts'
import { validateManifest } from './manifest.ts'
import { createPathPack } from './pack.ts'

vi.mock('node:fs/promises', { spy: true })

const NAMES = ['door 1.png', 'level1.webm', 'level2.mp4', 'intro.wav']
const FILES = Object.fromEntries(NAMES.map(name => [name, randomBytes(100_000)]))

async function setUp() {
  const backend = await startPackBackend(FILES)
  settings.updateSettings({ ...backend.settings, ...SIGNED_IN })
  const { clock, advance } = createManualClock()
  const dataRoot = createDataRoot()
  const pack = createPathPack({
    readSettings: settings.getSettings,
    fetch,
    machineId: 'm-1',
    dataRoot,
    ...clock,
  })
  return { backend, pack, advance }
}

const good = manifestOf(FILES, 'cdn.example:8443')
const door = (change: object) => ({ doors: [{ ...good.doors[0], ...change }] })
const hugeLevel = (index: number) => ({
  ...good.levels[0],
  id: `l${index}`,
  fileName: `${index}.mp4`,
  bytes: 262_144_000,
})

test.each([
  [{ id: 'another' }, 'Invalid pack manifest'],
  [{ version: 1.5 }, 'Invalid pack version'],
  [{ catalogSha256: '../../x' }, 'Invalid catalog hash'],
  [{ doors: Array(201).fill(good.doors[0]) }, 'Invalid door catalog'],
  [{ levels: [] }, 'Invalid level catalog'],
  [{ intro: [] }, 'Invalid intro sound asset'],
  [door({ url: '/files/a.png' }), 'Invalid door URL'],
  [door({ id: ' ' }), 'Invalid door id'],
  [door({ fileName: '../a.png' }), 'Invalid door filename'],
  [door({ fileName: '..\\a.png' }), 'Invalid door filename'],
  [door({ fileName: 'a.html' }), 'Invalid door filename'],
  [door({ url: 'http://cdn.example:8443/a' }), 'Invalid door host'],
  [door({ url: 'https://cdn.example/a' }), 'Invalid door host'],
  [door({ bytes: 262_144_001 }), 'Invalid door size'],
  [door({ sha256: 'abc' }), 'Invalid door hash'],
  [door({ id: 'level1' }), 'Duplicate pack asset'],
  [{ doors: [...good.doors, ...door({ id: 'x', fileName: 'Door 1.PNG' }).doors] }, 'Duplicate pack asset'],
  [{ levels: Array.from({ length: 9 }, (_, index) => hugeLevel(index)) }, 'Pack is too large'],
])('manifest %# is refused', (change, message) => {
  expect(() => validateManifest({ ...good, ...change }, 'cdn.example:8443')).toThrow(message)
})

test('one download serves all who ask, and a file that goes takes the pack with it', async () => {
  const { backend, pack, advance } = await setUp()
  expect(pack.startDownload().state).toBe('starting')
  expect(await pack.downloadPack()).toMatchObject({ state: 'ready', totalBytes: 400_000, levelCount: 2 })
  expect(backend.sessions).toEqual([
    { tiktokOpenId: 'open-id-1', machineId: 'm-1', appVersion: expect.any(String) },
  ])
  expect(pack.getPublicCatalog()?.doors).toEqual([
    { id: 'door 1', url: '/choose-your-path/assets/doors/door%201.png' },
  ])
  expect(pack.resolveAsset('levels', 'intro.wav')).toBeNull()
  expect(pack.resolveAsset('.', 'manifest.json')).toBeNull()

  rmSync(pack.resolveAsset('levels', 'level2.mp4')!)
  advance(3000)
  expect([pack.getStatus().state, pack.getPublicCatalog()]).toEqual(['missing', null])
})

const withoutLength = (response: ServerResponse, content: Buffer) =>
  response.write(content, () => response.end())

test.each<[string, (response: ServerResponse, content: Buffer) => unknown]>([
  ['Asset download failed (503)', response => response.writeHead(503).end()],
  ['Asset download failed (network)', response => response.destroy()],
  [
    'Asset download failed (network)',
    (response, content) => response.write(content.subarray(1), () => response.destroy()),
  ],
  ['Asset size changed', (response, content) => response.end(content.subarray(1))],
  [
    'Asset exceeded its declared size',
    (response, content) => response.write(Buffer.concat([content, content])),
  ],
  ['Asset download was incomplete', (response, content) => withoutLength(response, content.subarray(1))],
  ['Asset verification failed', withChangedByte],
  [
    'Asset redirect was rejected',
    async response => {
      const { backendBaseUrl } = (await startPackBackend(FILES)).settings
      response.writeHead(302, { location: `${backendBaseUrl}/files/level2.mp4` }).end()
    },
  ],
])('%s, until the next attempt', async (message, misbehave) => {
  const { backend, pack } = await setUp()
  backend.misbehave = { 'level2.mp4': misbehave }
  await pack.downloadPack()
  expect(pack.getStatus()).toMatchObject({ state: 'error', message, totalBytes: 400_000 })
  expect(pack.resolveAsset('levels', 'level1.webm')).toBeNull()
  backend.misbehave = { 'level2.mp4': withoutLength }
  expect((await pack.downloadPack()).state).toBe('ready')
})

test.each([
  ['{"error":"Sign in first"}', 'Sign in first'],
  ['<html>', 'Could not prepare the Vivorovar Pack'],
])('a session refused with %s', async (refusal, message) => {
  const { backend, pack } = await setUp()
  backend.refusal = refusal
  expect(await pack.downloadPack()).toMatchObject({ state: 'error', message })
})

test('a slow download goes on, a silent one ends after a minute and can be taken up again', async () => {
  const { backend, pack, advance } = await setUp()
  const asked = Promise.withResolvers<ServerResponse>()
  backend.misbehave = { 'level2.mp4': asked.resolve }
  const download = pack.downloadPack()
  const response = await asked.promise
  for (const downloadedBytes of [200_001, 200_002]) {
    advance(59_000)
    response.write('x')
    await expect.poll(pack.getStatus).toMatchObject({ state: 'downloading', downloadedBytes })
  }
  advance(60_000)
  expect(await download).toMatchObject({ state: 'error', message: expect.stringContaining('no answer') })

  Object.assign(backend, { misbehave: {}, asked: [] })
  expect((await pack.downloadPack()).state).toBe('ready')
  expect(backend.asked).toEqual(['level2.mp4', 'intro.wav'])
})

test('a backend that never answers is given up on', async () => {
  const { backend, pack, advance } = await setUp()
  backend.isSilent = true
  const download = pack.downloadPack()
  await expect.poll(() => backend.sessions).toHaveLength(1)
  advance(60_000)
  expect(await download).toMatchObject({ state: 'error', message: expect.stringContaining('no answer') })
})

test('a file that a scanner holds is waited for, while everything else goes on', async () => {
  const { pack } = await setUp()
  const order: string[] = []
  const held = (attempt: string) => async () => {
    order.push(attempt)
    setImmediate(() => order.push('other work'))
    throw Object.assign(new Error('held'), { code: 'EBUSY' })
  }
  vi.mocked(rename).mockImplementationOnce(held('first')).mockImplementationOnce(held('second'))
  expect((await pack.downloadPack()).state).toBe('ready')
  expect(order).toEqual(['first', 'other work', 'second', 'other work'])
})

test('killed in mid-download, the application asks for no verified file again', async () => {
  const backend = await startPackBackend(FILES)
  backend.misbehave = { 'level2.mp4': stallHalfway }
  const { child, port, dataRoot } = await startApplication({ settings: backend.settings })
  const download = () => call(port, '/choose-your-path/pack/download', { method: 'POST' })
  const status = async () => (await call(port, '/choose-your-path/pack/status')).body
  expect(await download()).toMatchObject({ status: 202, body: { state: 'starting' } })
  await expect.poll(status).toMatchObject({ state: 'downloading', downloadedBytes: 250_000, progress: 62 })
  await stop(child)

  Object.assign(backend, { misbehave: {}, asked: [] })
  await startApplication({ port, dataRoot })
  expect((await status()).state).toBe('missing')
  await download()
  await expect.poll(status).toMatchObject({ state: 'ready' })
  expect(backend.asked).toEqual(['level2.mp4', 'intro.wav'])
  const root = join(dataRoot, 'packs', 'choose-your-path')
  const levels = join(root, JSON.parse(readFileSync(join(root, 'current.json'), 'utf8')).dirName, 'levels')
  expect(readdirSync(levels)).toEqual(['level1.webm', 'level2.mp4'])
  expect(readFileSync(join(levels, 'level2.mp4')).equals(FILES['level2.mp4']!)).toBe(true)
})
