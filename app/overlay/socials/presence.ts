import type { SocialAccount, SocialsOverlaySettings } from '#contracts/settings/socials-overlay.ts'
import { DEMO_ACCOUNTS, shownAccounts } from '#contracts/socials/platforms.ts'
import { isCustomize, isPreview } from '../shared/page-mode.ts'
import type { Later } from '../shared/socials/mount-state.ts'
import { createStage } from './stage.ts'

type Config = SocialsOverlaySettings

/** Lets a run of edits settle before the badge comes on again. */
const RESTART_MS = 300

const shortHold = ({ presence }: Config) => Math.min(presence.holdSeconds, 3) * 1000

function timing(config: Config) {
  if (isPreview) return { start: 500, hold: shortHold(config), wait: 4500 }
  const { startDelaySeconds, holdSeconds, waitMinutes } = config.presence
  return { start: startDelaySeconds * 1000, hold: holdSeconds * 1000, wait: waitMinutes * 60_000 }
}

function accountsFor(config: Config, withSamples: boolean): readonly SocialAccount[] {
  const accounts = shownAccounts(config.accounts)
  return accounts.length === 0 && withSamples ? DEMO_ACCOUNTS : accounts
}

/** When the badge is on screen. Every way in begins by cancelling all timers, the badge's own too. */
export function createPresence() {
  const timers = new Set<ReturnType<typeof setTimeout>>()
  /** Outlives a restart, or a streamer who often saves would only ever show the first account. */
  let pulses = 0

  const later: Later = (ms, run) => {
    const timer = setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
  }
  const stage = createStage(later)

  function stop(): void {
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
    stage.hideNow()
  }

  /** Turns through the accounts on the stage once, and takes the badge off. */
  function passThrough(count: number, hold: number, whenGone: () => void): void {
    for (let index = 1; index < count; index++) later(index * hold, () => stage.rotateTo(index))
    later(count * hold, () => later(stage.hide(), whenGone))
  }

  function runAlways(config: Config, accounts: readonly SocialAccount[]): void {
    const turnTo = (index: number) =>
      later(timing(config).hold, () => {
        stage.rotateTo(index)
        turnTo(index + 1)
      })
    stage.show(config, accounts)
    if (accounts.length > 1) turnTo(1)
  }

  function cycle(config: Config, accounts: readonly SocialAccount[]): void {
    const { hold, wait } = timing(config)
    const isPulse = config.presence.mode === 'pulse'
    const index = isPulse ? pulses++ % accounts.length : 0
    const isAlone = isPulse && config.layout !== 'dock'
    stage.show(config, isAlone ? [accounts[index]!] : accounts, index)
    passThrough(isPulse ? 1 : accounts.length, hold, () => later(wait, () => cycle(config, accounts)))
  }

  function restart(config: Config, { immediate = false } = {}): void {
    stop()
    const accounts = accountsFor(config, isPreview)
    if (accounts.length === 0 || !(config.enabled || isCustomize)) return
    const [run, start] = config.presence.mode === 'always' ? [runAlways, 0] : [cycle, timing(config).start]
    later(immediate ? RESTART_MS : start, () => run(config, accounts))
  }

  function testRun(config: Config): void {
    stop()
    const accounts = accountsFor(config, true)
    stage.show(config, accounts)
    passThrough(accounts.length, shortHold(config), () => restart(config))
  }

  return { restart, stop, testRun }
}
