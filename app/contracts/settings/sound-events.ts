import {
  clampInteger,
  isRecord,
  isUnset,
  type JsonRecord,
  nullableString,
  readInteger,
  readNumber,
  recordOf,
} from '../readers.ts'
import { type DropOptions, readOrDrop, refuse, validationError } from './validation-error.ts'

/** One fixed sound an event, from before there were sound alerts. The streamer can turn them into alerts. */
export const SOUND_EVENT_KEYS = ['follow', 'sub', 'anyGift', 'heartMe', 'galaxy', 'likes'] as const
export type SoundEventKey = (typeof SOUND_EVENT_KEYS)[number]

export interface LegacySoundEvent {
  enabled: boolean
  soundId: string | null
  volume: number
  /** `heartMe` and `galaxy`: the id or the name of the gift. */
  giftId?: string | null
  /** `anyGift`: the least coins of one gift. `likes`: the session's likes from one sound to the next. */
  threshold?: number | null
  /** `anyGift`: the most coins of one gift; null: no bound. */
  maxThreshold?: number | null
}

export interface SoundEventsSettings {
  /** Carried along; whether an event plays depends on its own switch. */
  enabled: boolean
  events: Record<SoundEventKey, LegacySoundEvent>
}

const OWN_FIELDS: Record<SoundEventKey, (event: JsonRecord) => Partial<LegacySoundEvent>> = {
  follow: () => ({}),
  sub: () => ({}),
  anyGift: event => ({ threshold: readThreshold(event.threshold), maxThreshold: readMaxThreshold(event) }),
  heartMe: event => ({ giftId: nullableString(event.giftId, 120) }),
  galaxy: event => ({ giftId: nullableString(event.giftId, 120) }),
  likes: event => ({ threshold: readThreshold(event.threshold) }),
}

export const soundEventsDefaults: SoundEventsSettings = normalizeSoundEvents({})

export function normalizeSoundEvents(value: unknown, { onDropped }: DropOptions = {}): SoundEventsSettings {
  if (!isRecord(value)) refuse('soundEvents must be an object.', onDropped)
  const section = recordOf(value)
  const given = recordOf(section.events)
  const read = (key: SoundEventKey) =>
    readOrDrop(() => normalizeSoundEventConfig(key, given[key] ?? {}), onDropped) ??
    normalizeSoundEventConfig(key, {})
  return {
    enabled: section.enabled === true,
    events: {
      follow: read('follow'),
      sub: read('sub'),
      anyGift: read('anyGift'),
      heartMe: read('heartMe'),
      galaxy: read('galaxy'),
      likes: read('likes'),
    },
  }
}

function normalizeSoundEventConfig(key: SoundEventKey, event: unknown): LegacySoundEvent {
  if (!isRecord(event)) throw validationError(`soundEvents.events.${key} must be an object.`)
  return {
    enabled: event.enabled === true,
    soundId: nullableString(event.soundId, 120),
    volume: normalizeSoundVolume(event.volume),
    ...OWN_FIELDS[key](event),
  }
}

/** In percent; a sound that never had a volume plays in full. */
export function normalizeSoundVolume(value: unknown): number {
  return clampInteger(value, 0, 100, 100)
}

function readThreshold(value: unknown): number | null {
  const threshold = Math.floor(readNumber(value) ?? 0)
  return threshold > 0 ? threshold : null
}

function readMaxThreshold(event: JsonRecord): number | null {
  if (isUnset(event.maxThreshold)) return null
  const max = readInteger(event.maxThreshold) ?? 0
  if (max < 1) {
    throw validationError('Maximum gift coins must be a positive whole number or left empty.')
  }
  const min = readInteger(event.threshold) ?? 0
  if (min < 1) throw validationError('Minimum gift coins must be a positive whole number.')
  if (max < min) throw validationError('Maximum gift coins must be at least the minimum gift coins.')
  return max
}
