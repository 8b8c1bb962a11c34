import { beforeEach, expect, test, vi } from 'vitest'
import { settings } from '#core/settings/store.ts'
import { BrowserWindow } from '#desktop/index.ts'
import { fetchGiftsWithoutKey } from '#platforms/tiktok/available-gifts.ts'
import { browseSite } from '#test/live-room/browse-site.ts'
import { startLiveRoom } from '#test/live-room/room.ts'
import { COOKIES } from '#test/live-room/site.ts'
import { startLocalServer } from '#test/local-server.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { dashboardEvents } from '../windows/dashboard-window.ts'
import { createTikTokShell } from './tiktok-shell.ts'

// A streamer who has signed in, and has no key: the signed-in browser is the only way into the room.

const room = await startLiveRoom()
const site = await browseSite(room)
const { login, ...shell } = createTikTokShell(() => {})
dashboardEvents.emit('loaded')
const server = await startLocalServer({ shell })

beforeEach(async () => {
  // Whatever the last test has left connected is dropped.
  settings.updateSettings({ tiktokUsername: '' })
  server.tiktok.connect()
  await login.openTikTokLoginWindow()
  await vi.waitUntil(() => settings.getSettings().tiktokTargetIdc && !room.listeners())
  settings.updateSettings({ tiktokUsername: 'streamer' })
})

/** As a live page does, the room says something as soon as it listens. */
async function untilReceiving({ tiktok }: Pick<typeof server, 'tiktok'>): Promise<void> {
  await vi.waitFor(() => {
    room.viewers(3)
    expect(tiktok.getStatus()).toMatchObject({ state: 'connected', receiving: true })
  })
}

async function expectGift({ openOverlay, tiktok }: typeof server): Promise<void> {
  const overlay = await openOverlay('/gift-feed')
  await untilReceiving({ tiktok })
  room.gift('anna', { name: 'Rose' })
  await overlay.getByText('anna').first().waitFor()
}

test.each([
  'refuses the room check',
  'answers the room check with a challenge',
  'tells only a signed-in browser that the room is live',
  'sends the live page away once',
  'moves the live page on once',
] as const)('a gift reaches the overlay without a click when the site %s', async misdeed => {
  site.misbehave(misdeed)
  server.tiktok.connect()
  await expectGift(server)
})

test('a live page that takes half a minute is waited for, and joined', async () => {
  const { clock, advance } = createManualClock()
  const slow = await startLocalServer({ shell, ...clock })
  const release = site.hold('/@streamer/live')
  slow.tiktok.connect()
  await vi.waitUntil(() => site.count('/@streamer/live'))
  expect(slow.tiktok.getStatus()?.state).toBe('joining')
  advance(30_000)
  release()
  await expectGift(slow)
  expect(site.count('/@streamer/live')).toBe(1)
  slow.tiktok.close()
})

test('both hidden pages go with the stream', async () => {
  const windows = () => BrowserWindow.getAllWindows().length
  server.tiktok.connect()
  await untilReceiving(server)
  await shell.sendTikTokChat({ message: 'hello', username: 'streamer', roomId: room.state.roomId })
  expect([site.typed, windows()]).toEqual([['hello'], 2])
  room.end()
  await expect.poll(windows).toBe(0)
  room.state.live = true
})

test('a request that nobody waits for any more costs the next one nothing', async () => {
  const ask = (path: string, signal?: AbortSignal) =>
    shell.fetchAsStreamer(`https://www.tiktok.com${path}`, { signal })
  site.hold('/slow')
  const patience = new AbortController()
  const held = ask('/slow', patience.signal)
  await vi.waitUntil(() => site.count('/slow'))
  patience.abort()
  await expect(held).rejects.toThrow('aborted')
  expect((await ask('/quick')).status).toBe(200)
})

test('the gift list comes from the signed-in browser when nobody signs for it', async () => {
  room.state.signing = 401
  const gifts = () => fetchGiftsWithoutKey('streamer', shell.fetchAsStreamer)
  expect(await gifts()).toEqual([{ id: 5655, name: 'Rose', diamond_count: 1 }])
  site.misbehave('refuses the gift list')
  await expect(gifts()).rejects.toThrow('TikTok refused it too (status 403)')
  const asked = site.requests.filter(({ path }) => path.startsWith('/webcast/gift/list/'))
  expect(asked.map(({ host }) => host)).toEqual(['webcast.tiktok.com', 'webcast.tiktok.com'])
  for (const { cookie } of asked) expect(cookie).toContain(COOKIES.sessionid)
  expect(JSON.stringify(room.signer.requests)).not.toContain(COOKIES.sessionid)
})
