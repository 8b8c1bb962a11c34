/**
 * Takes the pictures in README from the running server and its pages, with a live room that we play ourselves. Run by
 * hand after the look has changed: `npm run build`, then `npm run screenshots`.
 */
import { EventEmitter } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { chromium, type Page } from 'playwright-core'
import { findBrowser } from '#desktop/find-browser.mjs'
import type { LiveEvents } from '#platforms/tiktok/transports/live-connection.ts'
import { injectGamepads, plugIn } from '#test/features/gamepad.ts'

const IMAGES = join(import.meta.dirname, '..', 'docs', 'images')
const dataRoot = mkdtempSync(join(tmpdir(), 'zintra-screenshots-'))
// Before anything of ours loads: the pictures must neither show nor change the settings of whoever takes them.
process.env.ZINTRA_USER_DATA_ROOT = dataRoot
const { windowQuery } = await import('#server/http/window-key.ts')
const { SHELL_PAGES_DIR } = await import('#core/paths.ts')
const { createEngines } = await import('#server/engines.ts')
const { createLocalServer } = await import('#server/local-server.ts')
const { settings } = await import('#core/settings/store.ts')

const PICTURES = 'https://pictures.example'

const VIEWERS = ['mia.plays', 'noah_22', 'سلمى', 'Yuki', 'captain.leo', 'สมชาย', 'Zoë'].map(
  (nickname, index) => ({
    userId: `${index}`,
    uniqueId: nickname,
    nickname,
    profilePictureUrl: `${PICTURES}/${encodeURIComponent(nickname[0]!)}/${index * 51}`,
  }),
)

const GIFTS = [
  ['Rose', '🌹', 1, 5655],
  ['Flame heart', '❤️‍🔥', 1, 9087],
  ['TikTok', '🎵', 1, 5269],
  ['Love you so much', '💌', 1, 15231],
  ['Blow a kiss', '😘', 1, 7832],
  ['Doughnut', '🍩', 30, 6001],
  ['Paper Crane', '🕊️', 99, 6002],
  ['Confetti', '🎉', 100, 6003],
  ['Sunglasses', '🕶️', 199, 6004],
  ['Fireworks', '🎆', 1088, 6005],
  ['Whale', '🐳', 2150, 6006],
  ['Rocket', '🚀', 20_000, 6007],
].map(([giftName, picture, diamondCount, giftId]) => ({
  giftName: String(giftName),
  giftId: String(giftId),
  diamondCount: Number(diamondCount),
  giftPictureUrl: `${PICTURES}/${encodeURIComponent(String(picture))}`,
}))

const engines = createEngines({
  settings,
  broadcast: (...message) => server.broadcast(...message),
  databasePath: ':memory:',
  fetch,
  fetchAvailableGifts: async () => [],
})
const server = createLocalServer(engines)
const port = await server.listen(0)
const browser = await chromium.launch({ executablePath: findBrowser() })

/** Faces and gifts: a letter or an emoji, on a colour where there is one. */
function drawPicture(address: string): string {
  const [, sign = '', hue] = new URL(address).pathname.split('/')
  const ground = hue ? `<rect width="100" height="100" fill="hsl(${hue} 65% 55%)"/>` : ''
  const size = hue ? 60 : 84
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">${ground}<text x="50" y="54" font-family="sans-serif"
    font-size="${size}" fill="#fff" text-anchor="middle" dominant-baseline="central">${decodeURIComponent(sign)}</text></svg>`
}

async function open(file: string, query: object, width: number, height: number): Promise<Page> {
  const page = await browser.newPage({ viewport: { width, height } })
  await page.route(`${PICTURES}/**`, route =>
    route.fulfill({ contentType: 'image/svg+xml', body: drawPicture(route.request().url()) }),
  )
  page.setDefaultTimeout(60_000)
  await injectGamepads(page)
  await page.goto(`${pathToFileURL(file)}?${new URLSearchParams({ ...query })}`)
  return page
}

function playRoom(): void {
  const room = new EventEmitter<LiveEvents>()
  engines.routing.bindSharedFeedHandlers(room, {
    hostUsername: 'host',
    roomId: () => '1',
    streamerKey: () => '',
    isSocketReady: () => true,
    isReplayedEvent: () => false,
    onSocketOpen() {},
    onFeedEvent() {},
    onStreamEnd() {},
  })
  const [mia, noah, salma, yuki, leo, somchai, zoe] = VIEWERS
  const gift = (name: string) => ({ ...GIFTS.find(({ giftName }) => giftName === name), repeatEnd: true })
  room.emit('gift', { ...mia, ...gift('Doughnut'), repeatCount: 2 })
  room.emit('chat', { ...mia, comment: 'that jump was so close!!' })
  room.emit('follow', noah!)
  room.emit('like', { ...leo, likeCount: 410 })
  room.emit('like', { ...mia, likeCount: 220 })
  room.emit('like', { ...yuki, likeCount: 140 })
  room.emit('gift', { ...yuki, ...gift('Rose'), repeatCount: 12 })
  room.emit('chat', { ...salma, comment: 'مساء الخير من القاهرة 🌙' })
  room.emit('gift', { ...zoe, ...gift('Confetti'), repeatCount: 1 })
  room.emit('chat', { ...somchai, comment: 'สวัสดีครับ สู้ๆ!' })
  room.emit('chat', { ...leo, comment: 'sail left, there is a coin!' })
  room.emit('gift', { ...noah, ...gift('Sunglasses'), repeatCount: 3 })
}

async function take(page: Page, name: string): Promise<void> {
  // Rows glide to their places, pictures arrive.
  await page.waitForTimeout(2500)
  await page.screenshot({ path: join(IMAGES, `${name}.png`) })
}

mkdirSync(IMAGES, { recursive: true })
for (const gift of GIFTS) engines.catalog.upsertGift(gift, { seen: false })

settings.updateSettings({
  goalsOverlay: {
    goals: [{ id: 'likes', type: 'likes', title: 'Like Goal', target: 1000, whenReached: 'keep' }],
  },
  chatFeedOverlay: { bgOpacity: 0.7, notifications: { gifts: false, likes: false } },
  giftFeedOverlay: { bgOpacity: 0.7, showChat: false, alignment: 'right', position: 'bottomRight' },
})

const show = await open(
  join(import.meta.dirname, 'screenshots', 'show.html'),
  { server: `http://127.0.0.1:${port}` },
  1600,
  900,
)
while (server.io.engine.clientsCount < show.frames().length - 1) await show.waitForTimeout(200)
const pad = await plugIn(show.frame({ url: /controller/ })!, 'Standard gamepad')
await pad.hold({ buttons: { 0: 1, 7: 1 }, axes: [-0.8, -0.4, 0, 0] })
engines.timer.start()
engines.boss.beginRun({ skipIntro: true })
playRoom()
await show
  .frame({ url: /gift-feed/ })!
  .getByText('noah_22')
  .first()
  .waitFor()
await take(show, 'show')
await show.close()
engines.boss.close()

const dashboard = await open(join(SHELL_PAGES_DIR, 'dashboard.html'), windowQuery(port), 1280, 800)
await dashboard.locator('#launch-loader').waitFor({ state: 'hidden' })
await dashboard.getByRole('button', { name: 'Expand navigation' }).click()
await dashboard.getByRole('button', { name: 'Overlays', exact: true }).click()
const feedCard = dashboard.locator('#ov-chat-feed-card')
await feedCard.evaluate(card => card.scrollIntoView())
await feedCard.frameLocator('iframe').locator('img').nth(2).waitFor()
await take(dashboard, 'dashboard')
await dashboard.getByRole('button', { name: /Zintra Create/ }).click()
await dashboard.getByLabel('Open in editor').click()
await dashboard.locator('.layers-rail li', { hasText: 'Viewer Avatar' }).click()
await take(dashboard, 'create')
await dashboard.close()

const customize = await open(join(SHELL_PAGES_DIR, 'customize-controller.html'), windowQuery(port), 1280, 800)
await customize.frameLocator('iframe').locator('svg').first().waitFor({ state: 'attached' })
await take(customize, 'customize')

await browser.close()
await server.close()
engines.close()
rmSync(dataRoot, { recursive: true, force: true })
process.exit()
