import { choice, clamp, clampFloor, hex, recordOf, textOf } from '../readers.ts'

export const COUNTER_PRESETS = ['simple', 'halo', 'odometer', 'bubble', 'tally', 'goal'] as const
export const COUNTER_SHORTCUT_KEYS = ['keyUp', 'keyDown', 'keyReset'] as const

/** What the overlay page draws with. */
export interface CounterLook {
  enabled: boolean
  title: string
  preset: (typeof COUNTER_PRESETS)[number]
  fontFamily: string
  titleSize: number
  numberSize: number
  titleColor: string
  numberColor: string
  accentColor: string
  showTitle: boolean
  goal: number
}

export interface CounterOverlaySettings extends CounterLook {
  /** What one press of a hotkey adds or takes away. */
  step: number
  shortcutsEnabled: boolean
  /** Accelerators such as `Ctrl+Alt+K`; an empty one is no hotkey. */
  keyUp: string
  keyDown: string
  keyReset: string
}

export const counterOverlayDefaults: CounterOverlaySettings = {
  enabled: true,
  title: 'Counter',
  preset: 'halo',
  fontFamily: 'Nunito',
  titleSize: 26,
  numberSize: 120,
  titleColor: '#ffffff',
  numberColor: '#ffffff',
  accentColor: '#ff6fa8',
  showTitle: true,
  goal: 10,
  step: 1,
  shortcutsEnabled: true,
  keyUp: '',
  keyDown: '',
  keyReset: '',
}

export function normalizeCounterLook(value: unknown): CounterLook {
  const defaults = counterOverlayDefaults
  const input = { ...defaults, ...recordOf(value) }
  return {
    enabled: input.enabled !== false,
    title: textOf(input.title).slice(0, 40),
    preset: choice(input.preset, COUNTER_PRESETS, defaults.preset),
    fontFamily: textOf(input.fontFamily) || defaults.fontFamily,
    titleSize: clamp(input.titleSize, 10, 80, defaults.titleSize),
    numberSize: clamp(input.numberSize, 40, 260, defaults.numberSize),
    titleColor: hex(input.titleColor, defaults.titleColor),
    numberColor: hex(input.numberColor, defaults.numberColor),
    accentColor: hex(input.accentColor, defaults.accentColor),
    showTitle: input.showTitle !== false,
    goal: clampFloor(input.goal, 1, 999999, defaults.goal),
  }
}
