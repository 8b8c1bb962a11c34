export const COUNTER_PRESETS = ['simple', 'halo', 'odometer', 'bubble', 'tally', 'goal'] as const

export interface CounterOverlaySettings {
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
