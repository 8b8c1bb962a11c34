import type { SoundAlertTrigger } from '#contracts/settings/sound-alert-trigger.ts'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import {
  type LegacySoundEvent,
  SOUND_EVENT_KEYS,
  type SoundEventKey,
} from '#contracts/settings/sound-events.ts'
import { newRule } from './new-rule.ts'
import type { AlertSettings } from './playing/alert-player.ts'
import { isConfigured } from './playing/legacy-sounds.ts'

const MAX_LIKE_THRESHOLD = 1_000_000

export const LEGACY_LABELS: Record<SoundEventKey, string> = {
  follow: 'Follow',
  sub: 'Sub',
  anyGift: 'Gift Coin Range',
  heartMe: 'Heart Me',
  galaxy: 'Galaxy',
  likes: 'Likes',
}

/** What the catalog knows of the gifts that Event Sounds name. */
export type GiftArt = Partial<Record<SoundEventKey, { name: string; imageUrl: string }>>

/** Null for an Event Sound that no rule can stand for. */
function triggerOf(key: SoundEventKey, event: LegacySoundEvent, art: GiftArt = {}): SoundAlertTrigger | null {
  const { giftId, threshold, maxThreshold = null } = event
  const usernames: string[] = []
  switch (key) {
    case 'follow':
      return { kind: 'follow', usernames }
    case 'sub':
      return { kind: 'subscribe', usernames }
    case 'anyGift':
      if (!threshold) return null
      return { kind: 'any_gift', coinsMin: threshold, coinsMax: maxThreshold, valueMode: 'unit', usernames }
    case 'likes':
      if (!threshold || threshold > MAX_LIKE_THRESHOLD) return null
      return { kind: 'like', likeMode: 'milestone', likeThreshold: threshold, usernames }
    default: {
      if (!giftId) return null
      const giftName = art[key]?.name || LEGACY_LABELS[key]
      return { kind: 'gift', giftId, giftName, giftIcon: art[key]?.imageUrl || null, usernames }
    }
  }
}

export function legacyImportable(settings: AlertSettings): SoundEventKey[] {
  return SOUND_EVENT_KEYS.filter(
    key =>
      isConfigured(settings, key) &&
      triggerOf(key, settings.soundEvents.events[key]) &&
      !settings.soundAlerts.rules.some(rule => rule.origin?.legacyKey === key),
  )
}

/** The rules that take over, and the Event Sounds with those switched off. They are only ever saved together. */
export function buildLegacyImport(settings: AlertSettings, art: GiftArt) {
  const events = { ...settings.soundEvents.events }
  const rules = legacyImportable(settings).map((key): SoundAlertRule => {
    const event = events[key]
    events[key] = { ...event, enabled: false }
    const rule = newRule(`legacy-${key}`, triggerOf(key, event, art)!, event.soundId)
    return { ...rule, origin: { legacyKey: key }, sound: { ...rule.sound, volume: event.volume } }
  })
  return { rules, soundEvents: { enabled: true, events } }
}
