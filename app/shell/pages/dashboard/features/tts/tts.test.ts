import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { joinLiveRoom } from '../../../../../../test/live-room/join.ts'
import { fetchFromLoopback, startLocalServer } from '../../../../../../test/local-server.ts'
import { ttsDefaults } from '../../../../../contracts/settings/tts.ts'

/** Silent MP3 frames of 26 ms. A clip has as many as its words say, so that its size tells which line it is. */
const FRAME = Buffer.concat([Buffer.from([0xff, 0xfb, 0x90, 0xc0]), Buffer.alloc(413)])
const google = createServer((request, response) => {
  const text = new URL(request.url ?? '', 'http://google').searchParams.get('text')
  const frames = Number(text?.match(/\d+/)?.[0])
  response.setHeader('content-type', 'audio/mpeg').end(Buffer.concat(Array(frames).fill(FRAME)))
}).listen(0, '127.0.0.1')
await once(google, 'listening')
afterAll(() => void google.close())

const googleOrigin = `http://127.0.0.1:${(google.address() as AddressInfo).port}`
const server = await startLocalServer({
  fetch: (address, options) =>
    fetchFromLoopback(String(address).replace('https://www.google.com', googleOrigin), options),
})
const stored = () => server.settings.getSettings().tts

async function openPanel(tts: object) {
  await server.saveSettings({ tts: { ...ttsDefaults, ...tts } })
  const page = await server.openWindow('dashboard')
  onTestFinished(() => page.context().close())
  await page.locator('#launch-loader').evaluate(loader => loader.remove())
  await page.click('[data-panel=tts]')
  const panel = page.locator('.tts-panel')
  await panel.getByRole('option', { name: /Luna/ }).first().waitFor()
  await expect.poll(() => server.io.engine.clientsCount).toBeGreaterThan(0)

  // The real elements play; the test only listens in.
  const heard: string[] = []
  await page.exposeFunction('hear', (what: string) => heard.push(what))
  await page.evaluate(frameSize => {
    const { hear } = window as unknown as { hear(what: string): void }
    const { play, pause } = HTMLMediaElement.prototype
    const { createObjectURL } = URL
    let frames = 0
    URL.createObjectURL = blob => {
      frames = (blob as Blob).size / frameSize
      return createObjectURL(blob)
    }
    HTMLMediaElement.prototype.play = function () {
      const clip = frames
      return play.call(this).then(() => hear(`${clip} at ${this.volume}`))
    }
    HTMLMediaElement.prototype.pause = function () {
      hear(this.ended ? 'ended' : 'cut')
      pause.call(this)
    }
  }, FRAME.length)
  return { page, panel, heard }
}

test('lines of the live room are heard in order, until speech is switched off', async () => {
  await server.saveSettings({
    googleTts: { apiKey: 'key' },
    customCommands: [{ id: 'rules', trigger: '!rules', message: 'Be kind', enabled: true }],
  })
  const { panel, heard } = await openPanel({ voice: 'google-female', commentFilter: 'all', volume: 50 })
  const room = await joinLiveRoom(server)
  const logged = vi.spyOn(console, 'log')
  const moderator = (handle: string) => ({ handle, moderator: true })
  await panel.getByRole('switch', { name: 'Enabled' }).click()
  await expect.poll(() => stored().enabled).toBe(true)

  room.chat(moderator('anna'), 'first 30')
  room.chat('stranger', 'not allowed 11')
  room.chat(moderator('ben'), '!rules 12')
  room.chat(moderator('ben'), 'second 10')
  room.chat(moderator('cleo'), 'third 20')
  await expect.poll(() => heard).toEqual(['30 at 0.5', 'ended', '10 at 0.5', 'ended', '20 at 0.5', 'ended'])
  expect(logged).toHaveBeenCalledWith('[TTS COMMAND] ignored reason=not-allowed')

  heard.length = 0
  room.chat(moderator('dora'), 'long 3000')
  room.chat(moderator('eve'), 'waiting 13')
  await expect.poll(() => heard).toEqual(['3000 at 0.5'])
  await panel.getByRole('switch', { name: 'Enabled' }).click()
  await expect.poll(() => heard).toEqual(['3000 at 0.5', 'cut'])

  await panel.getByLabel('Test text').fill('test 14')
  await panel.getByRole('button', { name: 'Play' }).click()
  await expect.poll(() => heard.slice(2)).toEqual(['14 at 0.5', 'ended'])
})

test('the panel saves every kind of edit, and never reads the key back', async () => {
  await server.saveSettings({ googleTts: { apiKey: '' } })
  const { page, panel } = await openPanel({
    specialUsers: [{ username: 'anna', allowed: true, voice: 'Bella' }],
  })

  // The answer for the first language comes last, and must not win.
  const japanese = Promise.withResolvers<void>()
  await page.route('**/voices?language=ja', route => japanese.promise.then(() => route.continue()))
  await panel.getByLabel('Language').selectOption('ja')
  await panel.getByLabel('Language').selectOption('de')
  await expect.poll(stored).toMatchObject({ language: 'de', voice: 'google-de-female' })
  japanese.resolve()
  await page.waitForResponse('**/voices?language=ja')

  await panel.getByRole('listbox').press('End')
  await panel.getByLabel('Max Queue Length').fill('70')
  await panel.getByLabel('Followers').check()
  await panel.getByPlaceholder('@username').fill('@Some.User')
  await page.keyboard.press('Enter')
  await panel.getByLabel('Allowed', { exact: true }).first().uncheck()
  await expect.poll(stored).toMatchObject({
    language: 'de',
    voice: expect.stringMatching(/^streamlabs-/),
    spam: { maxQueueLength: 50 },
    permissions: { followers: true, moderators: true },
    specialUsers: [{ username: 'some.user', allowed: false }, { voice: 'Bella' }],
  })
  expect(await panel.getByLabel('Voice for @anna').inputValue()).toBe('Bella')
  await panel.getByPlaceholder('@username').fill('ANNA')
  await page.keyboard.press('Enter')
  await page.getByText('@anna is already a special user').waitFor()

  await panel.getByPlaceholder('Paste your key').fill('secret-of-mine')
  await page.keyboard.press('Enter')
  await panel.getByPlaceholder('A key is saved').waitFor()
  expect(server.settings.getSettings().googleTts).toEqual({ apiKey: 'secret-of-mine' })
  expect(await panel.getByPlaceholder('A key is saved').inputValue()).toBe('')
})
