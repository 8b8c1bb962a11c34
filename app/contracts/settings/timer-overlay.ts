import { type FontId, findFont } from '../fonts.ts'
import { choice, clamp, clampFloor, hex, isRecord, recordOf, recordsOf, textOf } from '../readers.ts'
import { normalizeTrigger, type TriggerRule } from '../trigger-rules.ts'
import { readHotkeys } from './hotkeys.ts'

/** Those that a hotkey can take. */
export const TIMER_ACTIONS = ['startPause', 'add', 'remove'] as const
const EXPIRY_ACTIONS = ['Stop', 'Reset', 'Hide'] as const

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
  font: FontId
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
  actionOnExpiry: (typeof EXPIRY_ACTIONS)[number]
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

export const MAX_GIFT_RULES = 50
export const MAX_GIFTS_IN_RULE = 100
export const GIFT_RULE_SECONDS = 3600
export const MAX_TRIGGERS = 25
export const TRIGGER_SECONDS = 86400

/** A gift counts once: the first rule that lists it keeps it. */
function readGiftRules(value: unknown): TimerGiftRule[] {
  const rules: TimerGiftRule[] = []
  const claimed = new Set([''])
  for (const rule of recordsOf(value)) {
    if (rules.length === MAX_GIFT_RULES) break
    const seconds = clamp(rule.seconds, -GIFT_RULE_SECONDS, GIFT_RULE_SECONDS, 0)
    if (seconds === 0 || !Array.isArray(rule.gifts)) continue
    const gifts: TimerGiftRule['gifts'] = []
    for (const gift of rule.gifts.filter(isRecord)) {
      const id = textOf(gift.id).trim().slice(0, 64)
      if (claimed.has(id) || gifts.length === MAX_GIFTS_IN_RULE) continue
      claimed.add(id)
      gifts.push({ id, name: textOf(gift.name).trim().slice(0, 80) || id })
    }
    if (gifts.length > 0) rules.push({ gifts, seconds })
  }
  return rules
}

function readTriggers(value: unknown): TimerTrigger[] {
  const triggers = new Map<string, TimerTrigger>()
  const entries = recordsOf(value)
  const givenIds = entries.map(entry => textOf(entry.id).trim())
  for (const entry of entries) {
    if (triggers.size === MAX_TRIGGERS) break
    const seconds = clamp(entry.seconds, -TRIGGER_SECONDS, TRIGGER_SECONDS, 0)
    const { trigger } = normalizeTrigger(entry.trigger)
    if (seconds === 0 || !trigger) continue
    let id = textOf(entry.id).trim()
    if (!/^[\w-]{1,40}$/.test(id) || triggers.has(id))
      id = freeTriggerId(triggers.size + 1, [...givenIds, ...triggers.keys()])
    triggers.set(id, { id, enabled: entry.enabled !== false, seconds, trigger })
  }
  return [...triggers.values()]
}

/** Triggers that shared an id would share their cooldown. */
export function freeTriggerId(position: number, taken: readonly string[]): string {
  let number = position
  while (taken.includes(`trigger-${number}`)) number++
  return `trigger-${number}`
}

function readRandomRange(value: unknown): TimerOverlaySettings['randomRange'] {
  const range = recordOf(value)
  const { randomRange } = timerOverlayDefaults
  const min = clamp(range.min, -GIFT_RULE_SECONDS, GIFT_RULE_SECONDS, randomRange.min)
  const max = clamp(range.max, -GIFT_RULE_SECONDS, GIFT_RULE_SECONDS, randomRange.max)
  return min < max ? { min, max } : { ...randomRange }
}

function readShortcuts(value: unknown): TimerOverlaySettings['shortcuts'] {
  const shortcuts = recordOf(value)
  return {
    enabled: shortcuts.enabled !== false,
    ...readHotkeys(shortcuts, TIMER_ACTIONS),
    stepMinutes: clampFloor(shortcuts.stepMinutes, 1, 10000, 1),
  }
}

/** Takes the whole section: a partial change has to be laid over the stored one first. */
export function normalizeTimerOverlayConfig(value: unknown): TimerOverlaySettings {
  const input = recordOf(value)
  const deltas = recordOf(input.deltas)
  const delta = (key: keyof TimerOverlaySettings['deltas']) =>
    clamp(deltas[key], -TRIGGER_SECONDS, TRIGGER_SECONDS, 0)
  const defaults = timerOverlayDefaults
  return {
    enabled: input.enabled !== false,
    defaultStartSeconds: clamp(input.defaultStartSeconds, 0, 86400, defaults.defaultStartSeconds),
    font: findFont(input.font)?.id ?? 'plus-jakarta-sans',
    fontSize: clamp(input.fontSize, 18, 200, defaults.fontSize),
    lineSpacing: clamp(input.lineSpacing, -20, 40, defaults.lineSpacing),
    letterSpacing: clamp(input.letterSpacing, -5, 20, defaults.letterSpacing),
    textColor: hex(input.textColor, defaults.textColor),
    bgColor: hex(input.bgColor, defaults.bgColor),
    bgOpacity: clamp(input.bgOpacity, 0, 1, defaults.bgOpacity),
    hideAfterExpiry: input.hideAfterExpiry === true,
    multiplierEnabled: input.multiplierEnabled === true,
    multiplierValue: clamp(input.multiplierValue, 0.1, 10, defaults.multiplierValue),
    actionOnExpiry: choice(input.actionOnExpiry, EXPIRY_ACTIONS, defaults.actionOnExpiry),
    deltas: {
      perCoin: delta('perCoin'),
      perFollow: delta('perFollow'),
      perShare: delta('perShare'),
      perLike: delta('perLike'),
      perChat: delta('perChat'),
      perSubscribe: delta('perSubscribe'),
    },
    otherGiftsCount: input.otherGiftsCount !== false,
    giftRules: readGiftRules(input.giftRules),
    randomActive: input.randomActive === true,
    randomRange: readRandomRange(input.randomRange),
    triggers: readTriggers(input.triggers),
    shortcuts: readShortcuts(input.shortcuts),
    confettiAtExpiry: input.confettiAtExpiry === true,
  }
}
