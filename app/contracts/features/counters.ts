import { clampFloor } from '../readers.ts'
import type { COUNTER_SHORTCUT_KEYS } from '../settings/counter-overlay.ts'
import type { WINLOSS_SHORTCUT_KEYS } from '../settings/win-loss-overlay.ts'
import type { ShortcutStatus } from '../shortcut-status.ts'

export const MAX_STEP = 1000
export const FORM_LENGTH = 10

/** What one press of a key or a button adds or takes away. */
export const counterStep = ({ step }: { step: unknown }) => clampFloor(step, 1, MAX_STEP, 1)

export interface CounterPublicState {
  value: number
  /** What the last operation really changed. */
  lastDelta: number
  seq: number
}

export type GameResult = 'w' | 'l'

export interface WinLossPublicState {
  wins: number
  losses: number
  total: number
  /** In whole percent; null before the first result. */
  winRate: number | null
  /** The latest results, oldest first. */
  form: GameResult[]
  streak: { type: GameResult | null; length: number }
  bestWinStreak: number
  lastResult: GameResult | null
  seq: number
}

export type CounterHotkey =
  | `counterOverlay.${(typeof COUNTER_SHORTCUT_KEYS)[number]}`
  | `winLossOverlay.${(typeof WINLOSS_SHORTCUT_KEYS)[number]}`

/** Empty in a run without windows, which registers no keys. */
export type CounterShortcutStatus = Partial<Record<CounterHotkey, ShortcutStatus>>

export interface Changed<State> {
  status: 'ok'
  state: State
}

export interface CountersApi {
  'GET /counter-state': () => CounterPublicState
  'GET /winloss-state': () => WinLossPublicState
  'GET /counter/shortcuts': () => { status: 'ok'; shortcuts: CounterShortcutStatus }
  'POST /counter/add': (body: { delta: number }) => Changed<CounterPublicState>
  'POST /counter/set': (body: { value: number }) => Changed<CounterPublicState>
  'POST /counter/reset': () => Changed<CounterPublicState>
  'POST /winloss/win': () => Changed<WinLossPublicState>
  'POST /winloss/loss': () => Changed<WinLossPublicState>
  'POST /winloss/undo': () => Changed<WinLossPublicState>
  'POST /winloss/reset': () => Changed<WinLossPublicState>
}

export interface CountersEvents {
  'counter-state': (state: CounterPublicState) => void
  'winloss-state': (state: WinLossPublicState) => void
}
