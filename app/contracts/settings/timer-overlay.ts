import type { TriggerRule } from '../trigger-rules.ts'

export interface TimerGiftRule {
  gifts: { id: string; name: string }[]
  seconds: number
}

export interface TimerTrigger {
  id: string
  enabled: boolean
  seconds: number
  trigger: TriggerRule
}

export interface TimerOverlaySettings {
  /** Off: viewers no longer change the timer; the streamer still does. */
  enabled: boolean
  defaultStartSeconds: number
  font: string
  fontSize: number
  /** Per cent of the font size. */
  lineSpacing: number
  letterSpacing: number
  textColor: string
  bgColor: string
  bgOpacity: number
  hideAfterExpiry: boolean
  multiplierEnabled: boolean
  multiplierValue: number
  actionOnExpiry: 'Stop' | 'Reset' | 'Hide'
  /** Seconds that one of each adds; negative ones take away. */
  deltas: {
    perCoin: number
    perFollow: number
    perShare: number
    perLike: number
    perChat: number
    perSubscribe: number
  }
  /** Whether gifts that no gift rule lists earn `perCoin`. */
  otherGiftsCount: boolean
  giftRules: TimerGiftRule[]
  /** A random number of seconds in place of those that the rules give. */
  randomActive: boolean
  randomRange: { min: number; max: number }
  triggers: TimerTrigger[]
  /** Accelerators such as `Ctrl+Alt+K`; an empty one is no hotkey. */
  shortcuts: { enabled: boolean; startPause: string; add: string; remove: string; stepMinutes: number }
  confettiAtExpiry: boolean
}

export const timerOverlayDefaults: TimerOverlaySettings = {
  enabled: true,
  defaultStartSeconds: 600,
  font: 'nunito',
  fontSize: 64,
  lineSpacing: 0,
  letterSpacing: 0,
  textColor: '#ffffff',
  bgColor: '#0a0612',
  bgOpacity: 0,
  hideAfterExpiry: false,
  multiplierEnabled: false,
  multiplierValue: 1.5,
  actionOnExpiry: 'Stop',
  deltas: { perCoin: 0, perFollow: 0, perShare: 0, perLike: 0, perChat: 0, perSubscribe: 0 },
  otherGiftsCount: true,
  giftRules: [],
  randomActive: false,
  randomRange: { min: -5, max: 10 },
  triggers: [],
  shortcuts: { enabled: true, startPause: '', add: '', remove: '', stepMinutes: 1 },
  confettiAtExpiry: false,
}
