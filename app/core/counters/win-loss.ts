import { FORM_LENGTH, type GameResult, type WinLossPublicState } from '#contracts/features/counters.ts'
import { clampFloor, isRecord } from '#contracts/readers.ts'

export const MAX_VALUE = 999_999
const HISTORY_LENGTH = 200

/** The counts are kept beside the history, which forgets its oldest results. */
export interface Tally {
  results: GameResult[]
  wins: number
  losses: number
  bestWinStreak: number
}

export const EMPTY_TALLY: Tally = { results: [], wins: 0, losses: 0, bestWinStreak: 0 }

const COUNT_OF = { w: 'wins', l: 'losses' } as const

export function readTally(stored: unknown): Tally {
  const { results, wins, losses, bestWinStreak } = isRecord(stored) ? stored : { ...EMPTY_TALLY }
  const history = Array.isArray(results) ? results.filter(result => result === 'w' || result === 'l') : []
  return {
    results: history.slice(-HISTORY_LENGTH),
    wins: clampFloor(wins, 0, MAX_VALUE, 0),
    losses: clampFloor(losses, 0, MAX_VALUE, 0),
    bestWinStreak: clampFloor(bestWinStreak, 0, MAX_VALUE, 0),
  }
}

function streakOf(results: GameResult[]): WinLossPublicState['streak'] {
  const type = results.at(-1) ?? null
  return { type, length: results.length - 1 - results.findLastIndex(result => result !== type) }
}

function longestWinStreak(results: GameResult[]): number {
  const runs = results.join('').split('l')
  return Math.max(...runs.map(run => run.length))
}

export function recordResult(tally: Tally, result: GameResult): Tally {
  const results = [...tally.results, result].slice(-HISTORY_LENGTH)
  const count = COUNT_OF[result]
  return {
    ...tally,
    results,
    [count]: Math.min(MAX_VALUE, tally[count] + 1),
    bestWinStreak: Math.max(tally.bestWinStreak, result === 'w' ? streakOf(results).length : 0),
  }
}

/** The same tally where there is nothing to take back. */
export function undoResult(tally: Tally): Tally {
  const { type, length } = streakOf(tally.results)
  if (!type) return tally
  const results = tally.results.slice(0, -1)
  const count = COUNT_OF[type]
  const wasBest = type === 'w' && length === tally.bestWinStreak
  return {
    ...tally,
    results,
    [count]: Math.max(0, tally[count] - 1),
    bestWinStreak: wasBest ? longestWinStreak(results) : tally.bestWinStreak,
  }
}

export function describeTally(
  { results, wins, losses, bestWinStreak }: Tally,
  seq: number,
): WinLossPublicState {
  const total = wins + losses
  const streak = streakOf(results)
  return {
    wins,
    losses,
    total,
    winRate: total > 0 ? Math.round((wins / total) * 100) : null,
    form: results.slice(-FORM_LENGTH),
    streak,
    bestWinStreak,
    lastResult: streak.type,
    seq,
  }
}
