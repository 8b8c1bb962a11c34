import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { extraFlags, findBrowser } from '#desktop/find-browser.mjs'
import { wav } from '#test/features/wav.ts'
import { startLocalServer } from '#test/local-server.ts'
import { holdTimers } from '#test/manual-clock.ts'
import { startPackBackend } from '#test/path-pack/backend.ts'
import { levelVideo } from '#test/path-pack/level-video.ts'
import { createDataRoot, stop } from '#test/programs.ts'

const VOTE_AND_HOLD_MS = [30_000, 850]
const { timers, advance } = holdTimers(...VOTE_AND_HOLD_MS)
const { choosePath, io, pathPack, port, settings } = await startLocalServer(timers)

/** As on a page that is refreshed during a level: it asks for the video before it has played a sound. */
const SLOW_SOUND_DEVICE = `{
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = async function () {
    while (this.localName === 'audio' && document.querySelector('video')?.networkState !== 2) {
      await new Promise(resolve => setTimeout(resolve, 50))
    }
    return play.call(this)
  }
}`

/** Playwright makes every page that it is attached to believe that it is in sight, so this goes without. */
async function openOutOfSight(address: string): Promise<void> {
  const profile = createDataRoot()
  const browser = spawn(
    findBrowser()!,
    [
      '--headless',
      '--no-sandbox',
      '--no-first-run',
      // As broadcasting software has it.
      '--autoplay-policy=no-user-gesture-required',
      '--remote-debugging-port=0',
      `--user-data-dir=${profile}`,
      ...extraFlags(),
    ],
    { stdio: 'ignore' },
  )
  onTestFinished(() => stop(browser))
  const readPort = () => readFileSync(join(profile, 'DevToolsActivePort'), 'utf8').split('\n')[0]
  await expect.poll(readPort).toMatch(/^\d+$/)
  const openTab = () => fetch(`http://127.0.0.1:${readPort()}/json/new?about:blank`, { method: 'PUT' })
  const { webSocketDebuggerUrl } = await (await openTab()).json()
  // It lies above the first.
  await openTab()
  const tab = new WebSocket(webSocketDebuggerUrl)
  await once(tab, 'open')
  for (const [id, [method, params]] of [
    ['Page.enable', {}],
    ['Page.addScriptToEvaluateOnNewDocument', { source: SLOW_SOUND_DEVICE }],
    ['Page.navigate', { url: address }],
  ].entries()) {
    tab.send(JSON.stringify({ id, method, params }))
  }
}

test('a level ends in a scene that was never shown, a little late, so that it cuts off no other', async () => {
  const backend = await startPackBackend({
    'door.webp': readFileSync('app/overlay/public/img/choose-your-path-preview.webp'),
    'level.webm': await levelVideo(1),
    'intro.wav': wav(1),
  })
  settings.updateSettings(backend.settings)
  await pathPack.downloadPack()
  await openOutOfSight(`http://127.0.0.1:${port}/choose-your-path`)
  await expect.poll(() => io.sockets.sockets.size).toBe(1)

  choosePath.start()
  for (const ms of VOTE_AND_HOLD_MS) advance(ms)
  const { phase, revealStartedAt } = choosePath.getState()
  expect(phase).toBe('reveal')
  await expect.poll(() => choosePath.getState().phase).toBe('idle')
  expect(Date.now() - revealStartedAt!).toBeGreaterThan(5000)
})
