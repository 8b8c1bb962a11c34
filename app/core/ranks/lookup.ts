import type { LookupFailure, RankLookupStatus } from '#contracts/features/ranks.ts'
import { UNRANKED } from '#contracts/ranks/ladders.ts'
import { isSamePlayer, profileName, readLookup } from '#contracts/ranks/player.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import type { RankLookup } from '#contracts/settings/streamer-card.ts'
import { type Clock, completeClock } from '../clock.ts'
import { tolerate } from '../tolerate.ts'
import type { RankCards } from './card-store.ts'
import { type Failure, type Profile, profileAddress, RANK_SITE } from './profile.ts'
import { type ForeignPage, watchProfile } from './watch-profile.ts'

const FIRST_REFRESH_MS = 8000
/** About five minutes, but not so exactly that all our streamers knock together. */
const REFRESH_MS = { least: 282_000, spread: 45_000 }
const BACK_OFF_MS = 15 * 60_000

const MESSAGES: Record<LookupFailure, string> = {
  invalid: 'That is not a name that can be looked up. Check the platform and the spelling.',
  'not-found': 'No player of that name was found. Check the platform and the spelling.',
  'rate-limited': 'The stats site has had too many requests.',
  blocked: 'The stats site did not let Zintra in.',
  unreadable: 'No ranks were found on that profile. The name or the platform may be wrong.',
  network: 'The stats site could not be reached. Check your connection and try again.',
}

export interface LookupDeps extends Partial<Clock> {
  readSettings(): Pick<Settings, 'streamerCard'>
  cards: Pick<RankCards, 'publish'>
  openPage(address: string): ForeignPage
  onStatus(status: RankLookupStatus): void
  site?: string
  random?(): number
}

interface Run {
  lookup: RankLookup
  isInteractive: boolean
  stopper: AbortController
  result: Promise<RankLookupStatus>
}

export type RankLookups = ReturnType<typeof createRankLookups>

/** Keeps the rank card fresh, one run at a time. A run that fails leaves the last card as it is. */
export function createRankLookups(deps: LookupDeps) {
  const { readSettings, cards, openPage, onStatus, site = RANK_SITE, random = Math.random } = deps
  const clock = completeClock(deps)
  const { wallNow } = clock
  let status: RankLookupStatus = { state: 'idle' }
  let running: Run | undefined
  let backOff: { reason: LookupFailure; retryAt: number } | undefined

  function send(next: RankLookupStatus): RankLookupStatus {
    status = { ...next, at: wallNow() }
    onStatus(status)
    return status
  }

  function fail(lookup: RankLookup | undefined, { reason, apiStatus }: Failure, retryAt?: number) {
    const wait = retryAt ? ` Try again in ${Math.ceil((retryAt - wallNow()) / 60_000)} min.` : ''
    return send({ state: 'error', lookup, reason, apiStatus, retryAt, message: MESSAGES[reason] + wait })
  }

  function publish(lookup: RankLookup, profile: Profile): RankLookupStatus {
    const username = profile.username || profileName(lookup)
    cards.publish({ ...profile, lookup, username })
    const { rank = UNRANKED.name, mmr } = profile.modes[readSettings().streamerCard.mode] ?? {}
    return send({ state: 'done', lookup, username, rank, mmr, message: 'The rank card is up to date.' })
  }

  async function lookUp(lookup: RankLookup, signal: AbortSignal): Promise<RankLookupStatus> {
    send({ state: 'looking', lookup, message: `Looking up ${profileName(lookup)}...` })
    const page = openPage(profileAddress(site, lookup))
    const found = await watchProfile(page, signal, clock)
    const canceled = { state: 'canceled', lookup } as const
    if (found === 'canceled' || signal.aborted) return canceled

    const isFailure = 'reason' in found
    const isTurnedAway = isFailure && (found.reason === 'rate-limited' || found.reason === 'blocked')
    backOff = isTurnedAway ? { reason: found.reason, retryAt: wallNow() + BACK_OFF_MS } : undefined
    if (!isSamePlayer(lookup, readSettings().streamerCard.lookup)) return canceled
    return isFailure ? fail(lookup, found, backOff?.retryAt) : publish(lookup, found)
  }

  /** The page is closed when this returns. */
  function cancel(): void {
    running?.stopper.abort()
    running = undefined
  }

  async function run(given: unknown, isInteractive: boolean): Promise<RankLookupStatus> {
    const lookup = readLookup(given)
    if (running?.isInteractive && isSamePlayer(running.lookup, lookup)) return running.result
    cancel()
    if (!lookup) return fail(lookup, { reason: 'invalid' })
    if (backOff && wallNow() < backOff.retryAt) return fail(lookup, backOff, backOff.retryAt)

    const stopper = new AbortController()
    const result = lookUp(lookup, stopper.signal)
      .catch(error => {
        console.warn(`[RANKS] The lookup failed: ${error}`)
        return send({ state: 'error', lookup, message: 'The rank card could not be updated. Try again.' })
      })
      .finally(() => {
        if (running?.stopper === stopper) running = undefined
      })
    running = { lookup, isInteractive, stopper, result }
    return result
  }

  function refreshIn(delayMs: number): void {
    setTimeout(() => {
      refreshIn(REFRESH_MS.least + random() * REFRESH_MS.spread)
      tolerate('refreshing the rank card', () => {
        const { enabled, lookup } = readSettings().streamerCard
        return enabled !== false && lookup?.username && !running && run(lookup, false)
      })
    }, delayMs).unref()
  }

  return {
    /** What "Look up" does: joins the same request, and supersedes any other run. */
    run: (lookup: unknown) => run(lookup, true),
    cancel,
    getStatus: () => status,
    startRefreshing: () => refreshIn(FIRST_REFRESH_MS),
  }
}
