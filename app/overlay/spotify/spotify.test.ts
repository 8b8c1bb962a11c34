import { expect, test, vi } from 'vitest'
import { pauseClock } from '#test/browser.ts'
import { startLocalServer } from '#test/local-server.ts'
import { OPEN_TO_ALL, startSpotify } from '#test/services/spotify.ts'

const service = await startSpotify()
const server = await startLocalServer({ spotifyAddresses: service.addresses })
await server.saveSettings(OPEN_TO_ALL)
await fetch(`http://127.0.0.1:${server.port}/api/spotify/login`)

const look = () => server.spotify.refreshNowPlaying({ force: true })

function request(name: string, song: string, platform = 'tiktok'): void {
  server.engagement.handle(
    'chat',
    { userId: name, uniqueId: name, nickname: name, comment: `!play ${song}` },
    { platform },
  )
}

test('a request shows as waiting, then as playing with its requester, all of it as text', async () => {
  service.play('Own Choice')
  await look()
  const page = await server.openOverlay('/spotify')
  await page.getByText('Own Choice').waitFor()
  // Spotify keeps saying 0.
  await page.locator('.elapsed', { hasText: /0:0[1-9]/ }).waitFor()

  request('<b>Anna</b>', '<img src=x> Comet', 'twitch')
  await page.locator('.up-next li', { hasText: /<img src=x> Comet.*<b>Anna<\/b>/ }).waitFor()
  service.playNext()
  await look()
  await page.getByText('Requested by <b>Anna</b>').waitFor()
  expect(await page.locator('.title').textContent()).toBe('<img src=x> Comet')
  expect(await page.locator('.up-next').isVisible()).toBe(false)

  await server.saveSettings({ spotifyOverlay: { enabled: false } })
  await page.locator('.player').waitFor({ state: 'hidden' })
  await server.saveSettings({ spotifyOverlay: { enabled: true } })
  await page.locator('.player').waitFor()
  service.playNext()
  await look()
  await page.locator('.player').waitFor({ state: 'hidden' })
})

test('when it is not to stay, it shows for ten seconds after a new track or a request', async () => {
  await server.saveSettings({ spotifyOverlay: { displayOverlayPermanently: false } })
  const page = await server.openOverlay('/spotify', {}, pauseClock)
  const isShown = async () => (await page.locator('.is-shown').count()) === 1

  service.play('New Song')
  for (const cause of [look, () => request('ben', 'Wish')]) {
    cause()
    await vi.waitUntil(isShown)
    await page.clock.runFor(9000)
    await look()
    expect(await isShown()).toBe(true)
    await page.clock.runFor(2000)
    expect(await isShown()).toBe(false)
  }
})

test('however many songs it has heard of, the page draws once a second', async () => {
  await server.saveSettings({ spotifyOverlay: { displayOverlayPermanently: true } })
  const page = await server.openOverlay('/spotify', {}, pauseClock)
  const seen = await page.evaluateHandle(() => {
    const seen = { draws: 0 }
    const { setTimeout } = window
    // The socket's own waits are longer.
    window.setTimeout = ((run: () => void, ms: number) => {
      if (ms <= 1000) seen.draws++
      return setTimeout(run, ms)
    }) as typeof setTimeout
    return seen
  })
  for (const song of ['One', 'Two', 'Three']) {
    service.play(song)
    await look()
    await page.locator('.title', { hasText: song }).waitFor()
  }
  const before = await seen.evaluate(({ draws }) => draws)
  await page.clock.runFor(3000)
  // A state that is pushed meanwhile draws as well.
  expect(await seen.evaluate(({ draws }) => draws)).toBeLessThan(before + 6)
})
