import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { callCreator, design, PNG, textLayer, webhookItem } from '../features/creator.ts'
import { wav } from '../features/wav.ts'
import { call } from '../http-call.ts'
import { startPackBackend } from '../path-pack/backend.ts'
import { levelVideo } from '../path-pack/level-video.ts'
import { PATIENCE_MS, TEST_LIMIT_MS } from '../patience.ts'
import { GIFTS, REPLY, VIEWERS } from './cast.ts'
import { OVERLAYS, setUpStudio } from './studio.ts'
import { complaints, textOn, whileCoreIsAway } from './watch.ts'

/**
 * One evening of one streamer, with everything switched on. Each test is a scene that goes on where the last one ended,
 * and each fails if any page has logged an error meanwhile or asked for something that isn't there.
 */

const studio = await setUpStudio()
const { room, site, spotify, overlay, overlayHistory, answerTo, speakers, dashboard } = studio
const { anna, ben, mia } = VIEWERS

let hasBrokenOff = false
beforeEach(({ skip, onTestFailed }) => {
  skip(hasBrokenOff, 'an earlier scene has failed')
  onTestFailed(() => {
    hasBrokenOff = true
    console.log(studio.log())
  })
})
afterEach(() => expect(complaints.splice(0)).toEqual([]))

/** Two tools of the streamer's: a lamp that a webhook switches, and a program that listens to the Event API. */
let lampFlashes = 0
const lamp = createServer((_request, response) => response.end(String(++lampFlashes))).listen(0, '127.0.0.1')
await once(lamp, 'listening')
afterAll(() => void lamp.close().closeAllConnections())
const toolHeard: string[] = []

/** The address of the streamer's own alerts. */
let screen: string
/** When the timer would have run out without the viewers. */
let timerEnd: number

const statistics = () => answerTo('/analytics/summary')
const activity = () => expect.poll(() => dashboard().locator('#panel-home').innerText())

async function expectTimerToHaveGained(seconds: number): Promise<void> {
  await answerTo('/timer-status').toMatchObject({
    running: true,
    endsAt: expect.closeTo(timerEnd + seconds * 1000, -3),
  })
}

test('the streamer starts Zintra and adds every overlay to a scene', {
  timeout: 2 * TEST_LIMIT_MS,
}, async () => {
  const pack = { 'door.png': PNG, 'level.webm': await levelVideo(2), 'intro.wav': wav(0.1) }
  const backend = await startPackBackend(pack)
  await studio.startZintra()
  await studio.press('/settings', backend.settings)
  await call(studio.port, '/choose-your-path/pack/download', { body: {} })
  await answerTo('/choose-your-path/pack/status').toMatchObject({ state: 'ready' })

  const lampAddress = `http://127.0.0.1:${(lamp.address() as AddressInfo).port}/flash`
  const { url } = await callCreator(studio.port).putOnScreen(
    design('welcome', { layers: [textLayer('Welcome, {username}!')] }),
    webhookItem('lamp', lampAddress, { event: 'follows' }),
  )
  screen = new URL(url).pathname
  await Promise.all([...OVERLAYS, screen].map(studio.addSource))
  await studio.deafSources().toEqual([])
  await expect.poll(room.listeners).toBe(1)

  const tool = new WebSocket(`ws://127.0.0.1:${studio.eventPort}`)
  await once(tool, 'open')
  tool.on('error', () => {}).on('message', frame => toolHeard.push(JSON.parse(String(frame)).event))

  await studio.press('/timer/start')
  timerEnd = (await studio.get('/timer-status')).endsAt
  await studio.press('/counter/add', { delta: 3 })
  await studio.press('/winloss/win')
  await overlay('/counter').toBe('COUNTER 3')
  await overlay('/win-loss').toContain('WINS 1 LOSSES 0')
  await overlay('/streamer').toMatch(/Nova.*Diamond II/)
  await overlay('/socials').toContain('streamer_tv')
  await overlay('/interaction-showcase').toContain('JUMP')
})

test('a vote for a door begins, and runs on beside the next scenes', async () => {
  room.chat(mia, '!path start')
  room.chat(anna, '!right')
  room.chat(ben, '!right')
  await overlayHistory('/choose-your-path').toContain('LEFT02RIGHT')
})

test('viewers come, chat, like, follow and share', async () => {
  // On Windows the keys would be pressed on the computer of whoever runs this.
  const armed = process.platform !== 'win32'
  await studio.press('/stream-interactions/output', { armed, requestVersion: Date.now() })
  room.viewers(42)
  room.join(ben)
  room.chat(anna, 'hello <b>all</b>')
  room.chat(ben, '.read this out')
  await speakers().toEqual(['speech'])
  await overlayHistory('/tts').toContain('read this out')
  for (const feed of ['/chat-feed', '/multichat']) await overlayHistory(feed).toContain('hello <b>all</b>')

  room.like(anna, 30, 30)
  room.like(ben, 12, 42)
  room.follow(ben)
  room.share(anna)
  await speakers().toEqual(['speech', 'follow', 'share'])
  await overlay('/goal-overlay').toBe('Like Goal 42 / 5,000')
  await overlay('/goals').toMatch(/Like Goal 42 \/.* Follower Goal 1 \/.* Share Goal 1 \//)
  await overlayHistory('/chat-feed').toMatch(/Ben followed/)
  await overlayHistory(screen).toMatch(/Welcome, ben!/i)
  await overlayHistory('/follow-rank').toMatch(/ben/i)
  await expect.poll(() => lampFlashes).toBe(1)
  // As far as a key gets outside Windows, which is where this show runs.
  await activity().toContain('Could not send Space for Jump: windows-only.')
  await expectTimerToHaveGained(60)
})

test('a streak of roses counts once, and a comet outshines it', async () => {
  for (const repeatCount of [1, 2, 3]) room.gift(anna, { ...GIFTS.rose, repeatCount, streak: 'running' })
  room.gift(anna, { ...GIFTS.rose, repeatCount: 3, streak: 'ended' })
  room.gift(ben, GIFTS.comet)

  await overlay('/top-gift').toBe('Top Gift @Ben 300')
  await overlay('/top-gift-streak').toContain('@Anna x3')
  await overlay('/gift-tracker').toBe('Gift Tracker 3 / 50')
  await overlay('/gifts').toMatch(/3 \/ 50.*TOP GIFTER Ben · 300 coins TOP STREAK Anna · x3/)
  await overlay('/leaderboards').toBe('Ben 300 Anna 3')
  for (const goal of ['/goals/coins', '/goal-overlay/coins']) await overlay(goal).toContain('303 / 500')
  await overlayHistory('/gift-feed').toMatch(/Ben:Comet300.*Anna:Rose3/)
  await speakers().toEqual(['speech', 'follow', 'share', 'any_gift', 'any_gift'])
  await expectTimerToHaveGained(60 + 303)
})

test('two of them fight a chat battle', async () => {
  room.chat(mia, '!chat start')
  room.chat(anna, '!join')
  room.chat(ben, '!join')
  await activity().toContain('Battle ended')
  const [, winner] = /WINNER: (anna|ben)/.exec(await textOn(dashboard()))!
  await overlayHistory('/battle').toMatch(new RegExp(`Grand Champion.*${winner}.*2\\s?Players`, 'i'))
})

test('only a moderator can call the boss, and likes wear it down', async () => {
  room.chat(ben, '!boss start')
  room.chat(mia, '!boss start')
  await answerTo('/boss-status').toMatchObject({ boss: { isActive: true, hp: 5000 } })
  expect(studio.log().match(/\[BOSS\].*/g)).toEqual(['[BOSS] mia started a boss run'])

  room.like(anna, 100, 142)
  await answerTo('/boss-status').toMatchObject({ contributors: [{ username: 'anna', hits: 2 }] })
  const { contributors } = await studio.get('/boss-status')
  await overlayHistory('/boss').toContain(`${5000 - contributors[0].damage} / 5000`)
  await activity().toMatch(/anna dealt \d+ boss damage/)
  room.chat(mia, '!boss stop')
  await overlay('/boss').toBe('')
})

test('the streamer signs in to Spotify, and a song that chat asks for comes next', async () => {
  spotify.play('Opening Tune')
  const login = await fetch(`http://127.0.0.1:${studio.port}/api/spotify/login`, { redirect: 'manual' })
  const { pathname, search } = new URL(login.headers.get('location')!)
  expect(await (await fetch(spotify.addresses.accounts + pathname + search)).text()).toContain('is connected')
  await overlay('/spotify').toContain('Opening Tune')

  room.chat(mia, '!play Moon Waltz')
  await expect.poll(() => spotify.state.queue.map(({ name }) => name)).toEqual(['Moon Waltz'])
  spotify.playNext()
  await answerTo('/api/spotify/now-playing').toMatchObject({
    title: 'Moon Waltz',
    requestedBy: expect.stringMatching(/mia/i),
  })
  await overlay('/spotify').toMatch(/Moon Waltz.*mia/i)
})

test('the line to the room goes dead and comes back, and the show goes on from where it was', async () => {
  const [dead] = room.platform.sockets
  room.drop()
  await expect.poll(() => room.platform.sockets.has(dead!)).toBe(false)
  await expect.poll(room.listeners).toBe(1)

  room.gift(anna, GIFTS.rose)
  await overlay('/gift-tracker').toBe('Gift Tracker 4 / 50')
  await overlay('/leaderboards').toBe('Ben 300 Anna 4')
  await overlay('/goal-overlay').toBe('Like Goal 142 / 5,000')
  await speakers().toEqual(['speech', 'follow', 'share', 'any_gift', 'any_gift', 'any_gift'])
  await expectTimerToHaveGained(60 + 304)
  await statistics().toMatchObject({
    streams: 1,
    peakViewers: 42,
    counts: { coins: 304, gifts: 5, likes: 142, follows: 1, shares: 1, chats: 12 },
  })
  expect(toolHeard.filter(event => event === 'follow' || event === 'share')).toEqual(['follow', 'share'])
  expect(lampFlashes).toBe(1)
})

test('the vote is over and its level has played, and the streamer sounds the horn', async () => {
  await answerTo('/choose-your-path/state').toMatchObject({ phase: 'idle', usedLevels: 1 })
  await studio.pathSounds().toContain('intro.wav')
  await overlay('/choose-your-path').toBe('')

  await dashboard().locator('[data-panel=chattools]').click()
  await dashboard().getByRole('tab', { name: 'Soundboard' }).click()
  await dashboard().locator('#soundboard-pad-0').click()
  await speakers().toContain('horn')
})

test('Zintra is killed and started again, and nobody has to touch a source', async () => {
  await whileCoreIsAway(async () => {
    await studio.killZintra()
    await expect
      .poll(() => studio.get('/__host/health').catch(() => null))
      .toMatchObject({ port: studio.port })
    await studio.startZintra()
    await studio.deafSources().toEqual([])
  })
  await expect.poll(room.listeners).toBe(1)

  // What the streamer counts by hand is kept. The session begins anew, and no page goes on showing the old one.
  await answerTo('/counter-state').toMatchObject({ value: 3 })
  await overlay('/win-loss').toContain('WINS 1 LOSSES 0')
  await answerTo('/settings').toMatchObject({ streamInteractions: { armed: false } })
  await answerTo('/choose-your-path/state').toMatchObject({ pack: { state: 'ready' }, usedLevels: 0 })
  for (const path of ['/top-gift', '/top-gift-streak', '/leaderboards']) await overlay(path).toBe('')

  spotify.play('Encore')
  await overlay('/spotify').toContain('Encore')
  await overlay('/streamer').toMatch(/Nova.*Diamond II/)
  room.gift(mia, GIFTS.rose)
  room.follow(mia)
  await studio.press('/counter/add', { delta: 1 })
  await overlay('/counter').toBe('COUNTER 4')
  await overlay('/top-gift').toBe('Top Gift @Mia 1')
  await overlay('/gift-tracker').toBe('Gift Tracker 1 / 50')
  await overlayHistory(screen).toMatch(/Welcome, mia!/i)
  await speakers().toEqual(['any_gift', 'follow'])
  await expect.poll(() => lampFlashes).toBe(2)
})

test('the stream ends, and the streamer looks through every panel and at the figures', async () => {
  room.end()
  await overlay('/leaderboards').toBe('')
  await statistics().toMatchObject({
    streams: 1,
    supporters: 3,
    counts: { coins: 305, gifts: 6, likes: 142, follows: 2, shares: 1, chats: 12 },
  })

  for (const button of await dashboard().locator('[data-panel]').all()) {
    await button.click()
    await dashboard()
      .locator(`#panel-${await button.getAttribute('data-panel')}`)
      .waitFor()
  }
  await dashboard().locator('[data-panel=analytics]').click()
  await expect.poll(() => dashboard().locator('.stats-totals dd').allTextContents()).toContain('305')
})

test('for the next stream the streamer signs in, and Zintra answers in chat', async () => {
  Object.assign(room.state, { live: true, roomId: '7400000000000000043' })
  await dashboard().locator('[data-panel=home]').click()
  await dashboard().locator('#panel-home').getByRole('button', { name: 'Connect TikTok' }).click()

  // She goes on asking: nobody can tell from outside when the hidden pages are there.
  await vi.waitFor(
    () => {
      room.chat(anna, '!when')
      expect(site.typed).toContain(REPLY)
    },
    { interval: 500, timeout: 2 * PATIENCE_MS },
  )
  await overlayHistory('/chat-feed').toContain('!when')
})
