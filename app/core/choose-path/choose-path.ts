import { type CommandOf, readCommand } from '#contracts/chat-commands.ts'
import {
  type ChoosePathState,
  COUNTDOWN_MS,
  isRoundActive,
  type PathMedia,
  type PathRound,
  type PathSide,
  type RoundChanged,
  type StartResult,
} from '#contracts/features/choose-path.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import type { Broadcast } from '#contracts/socket-events.ts'
import { isStreamer } from '#contracts/viewer-roles.ts'
import type { Clock } from '../clock.ts'
import type { ViewerRecord } from '../engagement/viewers.ts'
import { tolerate } from '../tolerate.ts'
import type { PathPack } from './pack/pack.ts'

const WINNER_HOLD_MS = 850
/** Ends a reveal that no overlay reports as over. */
const REVEAL_FAILSAFE_MS = 300_000

const IDLE: PathRound = {
  phase: 'idle',
  roundId: null,
  startedAt: null,
  deadline: null,
  revealStartedAt: null,
  door: null,
  level: null,
  winner: null,
  leftVotes: 0,
  rightVotes: 0,
  message: '',
}

const EXHAUSTED: PathRound = {
  ...IDLE,
  phase: 'exhausted',
  message: 'All paths explored. Reset Session for a new stream.',
}

export interface ChoosePathDeps extends Partial<Clock> {
  readSettings(): Pick<Settings, 'choosePathOverlay' | 'tiktokUsername'>
  broadcast: Broadcast
  pack: Pick<PathPack, 'getPublicCatalog' | 'getStatus'>
  random?(): number
}

export type Voter = Pick<ViewerRecord, 'platform' | 'id' | 'canonicalUsername' | 'username' | 'isModerator'>

const ignored = <const Reason>(reason: Reason) => ({ status: 'ignored', reason }) as const

function voterKey({ platform, id, canonicalUsername, username }: Voter): string | undefined {
  const name = (id || canonicalUsername || username).trim().toLowerCase()
  return name ? `${platform}:${name}` : undefined
}

/** Chat votes for a door; then a level is shown that this session has not seen yet, whichever door won. */
export function createChoosePath(deps: ChoosePathDeps) {
  const { readSettings, broadcast, pack, random = Math.random, wallNow = Date.now } = deps
  const { setTimeout = globalThis.setTimeout, clearTimeout = globalThis.clearTimeout } = deps
  const votes = new Map<string, PathSide>()
  const usedLevels = new Set<string>()
  let round = IDLE
  let sequence = 0
  let timer: NodeJS.Timeout | undefined

  const readSection = () => readSettings().choosePathOverlay
  const unusedLevels = () => pack.getPublicCatalog()?.levels.filter(({ id }) => !usedLevels.has(id)) ?? []
  const randomItem = (items: readonly PathMedia[]) => items[Math.floor(random() * items.length)] ?? null

  function getState(): ChoosePathState {
    const { state, version = null } = pack.getStatus()
    const catalog = pack.getPublicCatalog()
    return {
      ...round,
      enabled: readSection().enabled,
      pack: {
        state,
        version,
        doorCount: catalog?.doors.length ?? 0,
        levelCount: catalog?.levels.length ?? 0,
      },
      usedLevels: usedLevels.size,
      remainingLevels: unusedLevels().length,
    }
  }

  function emitState(): ChoosePathState {
    const state = getState()
    broadcast('choose-path-state', state)
    return state
  }

  /** Without an address: silence. */
  function emitAudio(roundId: string | null, url: string | null): void {
    const volume = Math.round(readSection().volume)
    broadcast('choose-path-audio', { action: url ? 'play' : 'stop', roundId, url, volume })
  }

  /** Every phase brings its own timer or none, so that an earlier round's can't advance a later one. */
  function enter(next: PathRound, ending?: { afterMs: number; by(): void }): void {
    clearTimeout(timer)
    round = next
    timer = ending && setTimeout(() => tolerate('Choose Your Path', ending.by), ending.afterMs).unref()
  }

  function start(): StartResult {
    if (isRoundActive(round.phase)) return ignored('active')
    if (!readSection().enabled) return ignored('disabled')
    const catalog = pack.getPublicCatalog()
    if (!catalog) return ignored('pack-missing')
    if (unusedLevels().length === 0) {
      enter(EXHAUSTED)
      emitState()
      return ignored('exhausted')
    }

    votes.clear()
    const startedAt = wallNow()
    const roundId = `path-${startedAt}-${++sequence}`
    const door = randomItem(catalog.doors)
    enter(
      { ...IDLE, phase: 'countdown', roundId, startedAt, deadline: startedAt + COUNTDOWN_MS, door },
      { afterMs: COUNTDOWN_MS, by: finalizeCountdown },
    )
    const state = emitState()
    emitAudio(roundId, catalog.intro.url)
    return { status: 'ok', state }
  }

  function finalizeCountdown(): void {
    const { leftVotes, rightVotes } = round
    const leftWins = leftVotes === rightVotes ? random() < 0.5 : leftVotes > rightVotes
    enter(
      { ...round, phase: 'winner', winner: leftWins ? 'left' : 'right' },
      { afterMs: WINNER_HOLD_MS, by: revealLevel },
    )
    emitState()
  }

  function revealLevel(): void {
    const { roundId } = round
    // The pack may have changed, or gone, during the vote.
    const level = randomItem(unusedLevels())
    if (!level) {
      enter(EXHAUSTED)
      emitAudio(roundId, null)
      emitState()
      return
    }
    usedLevels.add(level.id)
    enter(
      { ...round, phase: 'reveal', level, revealStartedAt: wallNow() },
      { afterMs: REVEAL_FAILSAFE_MS, by: stop },
    )
    emitState()
    emitAudio(roundId, level.url)
  }

  function stop(): RoundChanged {
    const { roundId } = round
    votes.clear()
    enter(IDLE)
    emitAudio(roundId, null)
    return { status: 'ok', state: emitState() }
  }

  function vote(side: PathSide, viewer: Voter) {
    if (round.phase !== 'countdown') return ignored('not-voting')
    const key = voterKey(viewer)
    if (!key) return ignored('unknown-viewer')
    const previous = votes.get(key)
    if (previous === side) return ignored('duplicate')

    votes.set(key, side)
    if (previous) round[`${previous}Votes`]--
    round[`${side}Votes`]++
    emitState()
    return { status: 'ok', side } as const
  }

  function runCommand(command: CommandOf<'Choose Your Path'>, viewer: Voter) {
    if (command === '!left') return vote('left', viewer)
    if (command === '!right') return vote('right', viewer)
    const isController =
      viewer.platform === 'tiktok' &&
      (viewer.isModerator === true || isStreamer(viewer, readSettings().tiktokUsername))
    if (!isController) return ignored('not-authorized')
    return { '!path start': start, '!path stop': stop }[command]()
  }

  return {
    getState,
    emitState,
    start,
    stop,

    handleTikTokChat(message: string, viewer: Voter) {
      const command = readCommand('Choose Your Path', message)
      return command ? { consumed: true, ...runCommand(command, viewer) } : { consumed: false }
    },

    /** Every open overlay reports the end of its video, and some of them late. */
    complete(roundId: string): RoundChanged | { status: 'ignored' } {
      return round.phase === 'reveal' && round.roundId === roundId ? stop() : { status: 'ignored' }
    },

    resetSession(): RoundChanged {
      usedLevels.clear()
      return stop()
    },

    close: (): void => enter(IDLE),
  }
}
