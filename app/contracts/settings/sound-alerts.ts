import { isRecord, nullableString, recordOf } from '../readers.ts'
import { soundAlertInteger, soundAlertOption } from './sound-alert-fields.ts'
import {
  normalizeSoundAlertTrigger,
  type SoundAlertKind,
  type SoundAlertTrigger,
} from './sound-alert-trigger.ts'
import { normalizeSoundVolume, SOUND_EVENT_KEYS, type SoundEventKey } from './sound-events.ts'
import type { SoundUserOptions } from './sound-library.ts'
import { readOrDrop, refuse, validationError } from './validation-error.ts'

export const SOUND_ALERT_MAX_RULES = 200
export const SOUND_ALERT_MAX_COOLDOWN_SECONDS = 3600
export const SOUND_ALERT_MAX_COMBO_PLAYS = 1000
const ID_PATTERN = /^[A-Za-z0-9_-]{1,64}$/

export interface SoundAlertLimits {
  viewerCooldownSec: number
  globalCooldownSec: number
  /** Whether a gift combo sounds once at its end or with each gift. */
  comboMode: 'end' | 'each'
  /** 0: no cap. */
  maxPlaysPerCombo: number
}

export interface SoundAlertRule {
  id: string
  enabled: boolean
  /** The older event sound that the alert was made from. */
  origin: { legacyKey: SoundEventKey } | null
  trigger: SoundAlertTrigger
  sound: { soundId: string | null; volume: number }
  limits: SoundAlertLimits
}

export interface SoundAlertsSettings {
  rules: SoundAlertRule[]
}

export const soundAlertsDefaults: SoundAlertsSettings = { rules: [] }

export function normalizeSoundAlerts(
  value: unknown,
  { soundIds = null, onDropped }: SoundUserOptions = {},
): SoundAlertsSettings {
  if (!isRecord(value)) refuse('soundAlerts must be an object.', onDropped)
  const given = (isRecord(value) ? value.rules : null) ?? []
  if (!Array.isArray(given)) refuse('soundAlerts.rules must be an array.', onDropped)
  const rules = Array.isArray(given) ? given : []
  if (rules.length > SOUND_ALERT_MAX_RULES) refuse('Sound Alerts can hold at most 200 alerts.', onDropped)

  const ids = new Set<string>()
  const readRule = (rule: unknown, index: number) => {
    const normalized = normalizeSoundAlertRule(rule, index, soundIds)
    if (ids.has(normalized.id)) throw validationError(`Sound alert ${index + 1} repeats an id.`)
    ids.add(normalized.id)
    return normalized
  }
  return {
    rules: rules
      .slice(0, SOUND_ALERT_MAX_RULES)
      .flatMap((rule, index) => readOrDrop(() => readRule(rule, index), onDropped) ?? []),
  }
}

function normalizeSoundAlertRule(
  rule: unknown,
  index: number,
  soundIds: ReadonlySet<string> | null,
): SoundAlertRule {
  if (!isRecord(rule)) throw validationError(`Sound alert ${index + 1} must be an object.`)
  const id = typeof rule.id === 'string' ? rule.id.trim() : ''
  if (!ID_PATTERN.test(id)) throw validationError(`Sound alert ${index + 1} needs a valid id.`)

  const trigger = normalizeSoundAlertTrigger(rule.trigger)
  const sound = recordOf(rule.sound)
  const namedSound = nullableString(sound.soundId, 120)
  const soundId = namedSound && soundIds && !soundIds.has(namedSound) ? null : namedSound
  return {
    id,
    enabled: rule.enabled === true && soundId !== null,
    origin: readOrigin(rule.origin),
    trigger,
    sound: { soundId, volume: normalizeSoundVolume(sound.volume) },
    limits: readLimits(rule.limits, trigger.kind),
  }
}

function readOrigin(value: unknown): SoundAlertRule['origin'] {
  const legacyKey = isRecord(value) && SOUND_EVENT_KEYS.find(key => key === value.legacyKey)
  return legacyKey ? { legacyKey } : null
}

function readLimits(value: unknown, kind: SoundAlertKind): SoundAlertLimits {
  const limits = recordOf(value)
  const cooldown = { max: SOUND_ALERT_MAX_COOLDOWN_SECONDS }
  const combos = kind === 'gift' || kind === 'any_gift' ? limits : {}
  return {
    viewerCooldownSec: soundAlertInteger(limits.viewerCooldownSec, 'Viewer cooldown', cooldown) ?? 0,
    globalCooldownSec: soundAlertInteger(limits.globalCooldownSec, 'Everyone cooldown', cooldown) ?? 0,
    comboMode: soundAlertOption(combos.comboMode, ['end', 'each'], 'end', 'Combo mode'),
    maxPlaysPerCombo:
      soundAlertInteger(combos.maxPlaysPerCombo, 'Plays per combo', { max: SOUND_ALERT_MAX_COMBO_PLAYS }) ??
      0,
  }
}
