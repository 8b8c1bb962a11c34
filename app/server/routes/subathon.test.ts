import { expect, test } from 'vitest'
import { timerOverlayDefaults } from '#contracts/settings/timer-overlay.ts'
import { shareKeys } from '#shell/shortcuts/registrations.ts'
import { createTimerShortcuts } from '#shell/shortcuts/timer-shortcuts.ts'
import { createShortcutFacility } from '#test/features/shortcut-facility.ts'
import { call } from '#test/http-call.ts'
import { startLocalServer } from '#test/local-server.ts'
import { createManualClock } from '#test/manual-clock.ts'

const { clock, advance } = createManualClock()
const { port, timer, engagement, settings, saveSettings } = await startLocalServer(clock)
const keys = createShortcutFacility()
const { sync } = shareKeys(keys, [createTimerShortcuts({ getSettings: settings.getSettings, timer, clock })])
timer.onConfigure(sync)

const FOLLOW = 90
const STEP_MS = 250
const TEST_MS = 5000

/** The same evening for the same seed. Answers whole numbers below `limit`. */
function createDice(seed: number) {
  let state = seed
  return (limit: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff
    return Math.floor((state / 0x80000000) * limit)
  }
}

/** The countdown as one would keep it with pen and paper, step by step. */
function createReckoning() {
  let phase = 'idle'
  let start = 600
  let left = 600_000
  const tests: { until: number; isOfThisRun: boolean }[] = []
  let now = 0

  function change(seconds: number): void {
    if (phase !== 'running' && phase !== 'paused') return
    left = Math.max(0, left + seconds * 1000)
    if (left === 0) phase = 'expired'
  }
  function rewind(): void {
    left = start * 1000
    if (phase === 'expired') phase = 'idle'
    for (const each of tests) each.isOfThisRun = false
  }
  function takeBack(first: number): void {
    for (const { isOfThisRun } of tests.splice(first).reverse()) if (isOfThisRun) change(-FOLLOW)
  }
  const reckoning = {
    state: () => ({ phase, start, left }),
    pass(ms: number): void {
      for (const end = now + ms; now < end; ) {
        now += STEP_MS
        if (phase === 'running') change(-STEP_MS / 1000)
        const due = tests.findIndex(({ until }) => until === now)
        if (due >= 0) takeBack(due)
      }
    },
    start(): void {
      if (phase === 'running') return
      if (left === 0) rewind()
      phase = 'running'
    },
    pause(): void {
      if (phase === 'running') phase = 'paused'
    },
    toggle: () => (phase === 'running' ? reckoning.pause() : reckoning.start()),
    reset(): void {
      phase = 'idle'
      rewind()
    },
    restart(): void {
      reckoning.reset()
      reckoning.start()
    },
    change,
    follow: () => phase === 'running' && change(FOLLOW),
    test(): void {
      const isOfThisRun = phase === 'running'
      reckoning.follow()
      tests.push({ until: now + TEST_MS, isOfThisRun })
    },
    resetSession: () => takeBack(0),
    setStart(seconds: number): void {
      start = seconds
      if (phase !== 'running') rewind()
    },
    customize(seconds: number): void {
      if (phase === 'paused') start = seconds
      else if (seconds !== start) reckoning.setStart(seconds)
    },
  }
  return reckoning
}

test.each([1, 2, 3])(
  'an evening of everything at once ends with the time that was reckoned beside it (%i)',
  async seed => {
    const dice = createDice(seed)
    const paper = createReckoning()
    const post = (path: string, body: object = {}) => call(port, path, { body })
    await saveSettings({
      timerOverlay: {
        ...timerOverlayDefaults,
        deltas: { perFollow: FOLLOW },
        shortcuts: { startPause: 'F13', add: 'F14', remove: 'F15', stepMinutes: 2 },
      },
    })
    timer.reset()

    const deeds: Record<string, (seconds: number) => [done: unknown, reckoned: unknown]> = {
      start: () => [post('/timer/start'), paper.start()],
      pause: () => [post('/timer/pause'), paper.pause()],
      reset: () => [post('/timer/reset'), paper.reset()],
      restart: () => [post('/timer/restart'), paper.restart()],
      'much more time': seconds => [
        post('/timer/add', { seconds: seconds * 10 }),
        paper.change(seconds * 10),
      ],
      'less time': seconds => [post('/timer/add', { seconds: -seconds }), paper.change(-seconds)],
      'a new start time': seconds => [post('/timer/set-start', { seconds }), paper.setStart(seconds)],
      customize: seconds => [
        saveSettings({ timerOverlay: { defaultStartSeconds: seconds, fontSize: 20 + (seconds % 99) } }),
        paper.customize(seconds),
      ],
      'the key for start and pause': () => [keys.press('F13'), paper.toggle()],
      'the key for more time': () => [keys.press('F14'), paper.change(120)],
      'the key for less time': () => [keys.press('F15'), paper.change(-120)],
      'a follower': () => [engagement.handle('follow', { userId: `${dice(1e9)}` }), paper.follow()],
      'a test': () => [post('/simulate/follow'), paper.test()],
      'another test': () => [post('/simulate/follow'), paper.test()],
      'Reset Session': () => [post('/engagement/reset'), paper.resetSession()],
    }
    const names = Object.keys(deeds)
    const log: string[] = []
    for (let turn = 0; turn < 400; turn++) {
      const name = names[dice(names.length)]!
      const seconds = 60 * (1 + dice(20))
      const [done] = deeds[name]!(seconds)
      await done
      // Mostly so soon that a test is still to be taken back.
      const pause = STEP_MS * (2 + dice(turn % 4 ? 12 : 600))
      advance(pause)
      paper.pass(pause)
      const { running, paused, expired, startValueSec, remainingMs } = timer.getState()
      const phase = (running && 'running') || (paused && 'paused') || (expired && 'expired') || 'idle'
      log.push(`${name} (${seconds} s), ${pause} ms later ${phase} at ${remainingMs}`)
      expect({ phase, start: startValueSec, left: remainingMs }, log.slice(-8).join('\n')).toEqual(
        paper.state(),
      )
    }
  },
)
