import type { TIMER_ACTIONS } from '../settings/timer-overlay.ts'
import type { ShortcutStatus } from '../shortcut-status.ts'

export const MAX_START_SECONDS = 86400

/** At most one of `running`, `paused` and `expired` is true; with none, the timer is idle at its start value. */
export interface TimerPublicState {
  running: boolean
  paused: boolean
  expired: boolean
  /** It has expired under the action "Hide". */
  hidden: boolean
  /** How often it has reached 00:00. It only grows, so a page sees a finish even when the timer resets at once. */
  finishes: number
  startValueSec: number
  remainingMs: number
  /** Rounded up: what the readout shows. */
  remainingSeconds: number
  /** By the wall clock, while it runs. */
  endsAt: number | null
  updatedAt: number
}

/** As the timer shows it. */
export function timerText(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const fields = [Math.floor(seconds / 60) % 60, Math.floor(seconds) % 60]
  if (hours > 0) fields.unshift(hours)
  return fields.map(field => String(field).padStart(2, '0')).join(':')
}

export const SIMULATE_TYPES = ['follow', 'share', 'subscribe', 'like', 'chat', 'gift'] as const

/** An event without a viewer, for asking what one would be worth. */
export interface TimerSample {
  type: (typeof SIMULATE_TYPES)[number]
  giftId?: string
  coins?: number
  repeatCount?: number
}

export interface TimerSimulationEffect {
  seconds: number
  /** The range of "Surprise time", when it took part. */
  random: { min: number; max: number } | null
  applied: boolean
  reason: 'applied' | 'none' | 'paused' | 'expired' | 'idle' | 'disabled'
  /** Triggers that need a viewer or a chat word, which a sample doesn't have. */
  skippedTriggers?: number
}

export type TimerAction = (typeof TIMER_ACTIONS)[number]

export type TimerShortcutStatus = Partial<Record<TimerAction, ShortcutStatus>>

/** "ok" whether the timer acted or not: the state tells. */
type Done = { status: 'ok'; state: TimerPublicState }

export interface TimerApi {
  'GET /timer-status': () => TimerPublicState
  'GET /timer/shortcuts': () => { status: 'ok'; shortcuts: TimerShortcutStatus }
  'POST /timer/start': () => Done
  'POST /timer/pause': () => Done
  'POST /timer/reset': () => Done
  'POST /timer/restart': () => Done
  'POST /timer/add': (body: { seconds: number }) => Done
  'POST /timer/set-start': (body: { seconds: number }) => Done
  'POST /timer/simulate': (sample: TimerSample) => Done & { effect: TimerSimulationEffect }
}

export interface TimerEvents {
  'timer-state': (state: TimerPublicState) => void
}
