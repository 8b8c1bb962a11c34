import { once } from 'node:events'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { LEGAL } from '#contracts/legal-copy.ts'
import { startDesktop } from '#test/desktop.ts'
import { wav } from '#test/features/wav.ts'
import { STREAMER_WITH_KEY } from '#test/live-room/join.ts'
import { startLiveRoom } from '#test/live-room/room.ts'
import { createDataRoot, findFreePort, stop } from '#test/programs.ts'

/** Playwright makes every page that it is attached to believe that it is in sight, so this goes without. */
async function attachToDashboard(dataRoot: string) {
  const [port] = readFileSync(join(dataRoot, 'browser', 'own-pages', 'DevToolsActivePort'), 'utf8').split(
    '\n',
  )
  const pages: { url: string; webSocketDebuggerUrl: string }[] = await (
    await fetch(`http://127.0.0.1:${port}/json`)
  ).json()
  const socket = new WebSocket(pages.find(page => page.url.includes('dashboard.html'))!.webSocketDebuggerUrl)
  onTestFinished(() => socket.close())
  await once(socket, 'open')
  return async (expression: string): Promise<unknown> => {
    socket.send(
      JSON.stringify({ id: 1, method: 'Runtime.evaluate', params: { expression, returnByValue: true } }),
    )
    const [{ data }] = await once(socket, 'message')
    return JSON.parse(data).result.result.value
  }
}

test('a dashboard that was minimised before its first sound plays a streak of ten in turn', async () => {
  const room = await startLiveRoom()
  onTestFinished(() => room.close())
  const rule = {
    id: 'gifts',
    enabled: true,
    trigger: { kind: 'any_gift' },
    sound: { soundId: 'ding' },
    limits: { comboMode: 'each' },
  }
  const dataRoot = createDataRoot({
    ...STREAMER_WITH_KEY,
    port: await findFreePort(),
    eventApi: { enabled: false },
    overlayHost: { enabled: false },
    consent: { acceptedVersion: LEGAL.version, accepted18Plus: true, acceptedAt: null },
    soundLibrary: [{ id: 'ding', name: 'Ding', source: 'upload', localPath: 'data/sounds/ding.wav' }],
    soundAlerts: { rules: [rule] },
  })
  mkdirSync(join(dataRoot, 'data', 'sounds'), { recursive: true })
  writeFileSync(join(dataRoot, 'data', 'sounds', 'ding.wav'), wav(0.15))
  const application = await startDesktop(dataRoot)
  onTestFinished(() => stop(application.child))
  const page = await application.shown('dashboard')
  // Until the loader has gone, the shell may still bring the window back.
  await page.locator('#launch-loader').waitFor({ state: 'hidden' })
  await page.getByText('Server running').waitFor()
  await expect.poll(() => room.listeners()).toBe(1)

  await page.evaluate(() => {
    const notes: string[] = []
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      notes.push('start')
      // Capturing, to hear of the end before the queue does.
      this.addEventListener('ended', () => notes.push(`end while ${document.visibilityState}`), true)
      return play.call(this)
    }
    Object.assign(window, { notes })
  })
  await page.context().browser()!.close()
  const evaluate = await attachToDashboard(dataRoot)
  await evaluate('desktopApi.windowMinimize()')
  await expect.poll(() => evaluate('document.visibilityState')).toBe('hidden')
  for (let repeatCount = 1; repeatCount <= 10; repeatCount++) {
    room.gift('anna', { name: 'Rose', repeatCount, streak: 'running' })
  }
  room.gift('anna', { name: 'Rose', repeatCount: 10, streak: 'ended' })

  await expect.poll(() => evaluate('notes')).toEqual(Array(10).fill(['start', 'end while hidden']).flat())
  expect(await evaluate(`document.querySelector('#sa-queue-status').textContent`)).toBe(
    'Idle · 0 / 25 waiting',
  )
  const rows = `[...document.querySelectorAll('.activity-row b')].map(row => row.textContent)`
  expect(await evaluate(rows)).toEqual(Array(10).fill('Played'))
})
