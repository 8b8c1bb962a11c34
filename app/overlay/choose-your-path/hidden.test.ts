import { spawn } from 'node:child_process'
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
  // The second tab lies above the first.
  for (const tab of [address, 'about:blank']) {
    await fetch(`http://127.0.0.1:${readPort()}/json/new?${tab}`, { method: 'PUT' })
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
