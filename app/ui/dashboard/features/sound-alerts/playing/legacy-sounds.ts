/*
 * Plays the fixed sounds for follows, subscriptions, gifts and likes from their own settings,
 * through the queue that the rules use as well. Each handler decides whether its event qualifies,
 * then playEventSound queues a job that reads the current settings again whenever the queue asks.
 * Only the follow times and the like milestone are kept between events.
 */
import type { EngagementEvent, GiftPayload, PublicViewer } from '#contracts/engagement.ts'
import { remember } from '#contracts/recent-table.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { type SoundEventKey, soundEventsDefaults } from '#contracts/settings/sound-events.ts'
import { isWithin } from './gift-rules.ts'
import { comparableId, isGift } from './names.ts'
import type { SoundQueue } from './queue.ts'

export const LEGACY_FOLLOW_COOLDOWN_SEC = 600

type LegacySettings = Pick<Settings, 'soundEvents' | 'soundLibrary'>

export function isConfigured({ soundEvents, soundLibrary }: LegacySettings, key: SoundEventKey): boolean {
  const { enabled, soundId } = soundEvents.events[key]
  return enabled && soundLibrary.some(sound => sound.id === soundId)
}

/** The six fixed Event Sounds play beside the rules until the streamer brings them over. They log nothing. */
export function createLegacySounds(
  queue: Pick<SoundQueue, 'enqueue' | 'hasRoom'>,
  monotonicNow: () => number,
) {
  let settings: LegacySettings = { soundEvents: soundEventsDefaults, soundLibrary: [] }
  let likeBucket = 0
  const lastFollows = new Map<string, number>()

  const eventOf = (key: SoundEventKey) => settings.soundEvents.events[key]

  function playEventSound(key: SoundEventKey): void {
    const { soundId } = eventOf(key)
    if (!soundId) return
    queue.enqueue({
      soundId,
      // Covers disabled events and sounds missing from the library as well, so callers may queue
      // without checking: enqueue turns away a job that isn't live.
      live: () => isConfigured(settings, key) && eventOf(key).soundId === soundId,
      level: () => eventOf(key).volume / 100,
    })
  }

  function handleFollow(user: PublicViewer): void {
    // A follow that can't be heard doesn't use up the viewer's ten minutes.
    if (!isConfigured(settings, 'follow') || !queue.hasRoom()) return
    const viewer = comparableId(user)
    // Nothing is stored under an empty id, so a viewer without one is not limited.
    const last = lastFollows.get(viewer)
    if (last !== undefined && monotonicNow() - last < LEGACY_FOLLOW_COOLDOWN_SEC * 1000) return
    if (viewer) remember(lastFollows, viewer, monotonicNow())
    playEventSound('follow')
  }

  function handleGift({ gift }: GiftPayload): void {
    const { threshold, maxThreshold = null } = eventOf('anyGift')
    // A missing or zero threshold turns this sound off. The price of one gift is compared, not the
    // value of the whole combo.
    if (threshold && isWithin(gift.coins, threshold, maxThreshold)) playEventSound('anyGift')
    for (const key of ['heartMe', 'galaxy'] as const) {
      // The setting may hold either an id or a name, so it is tried as both.
      const { giftId: idOrName = null } = eventOf(key)
      if (isGift(gift, idOrName, idOrName)) playEventSound(key)
    }
  }

  function handleLike(total: number): void {
    const { threshold } = eventOf('likes')
    // Returns before the milestone moves, so likes that arrive while the sound is off are not
    // counted; once it is on again, the first like past the old milestone plays.
    if (!threshold || !isConfigured(settings, 'likes')) return
    const before = likeBucket
    // Also when it has fallen: the next stream begins at zero.
    likeBucket = Math.floor(total / threshold)
    if (likeBucket > before) playEventSound('likes')
  }

  return {
    handleEngagementEvent({ type, payload }: EngagementEvent): void {
      if (type === 'follow') handleFollow(payload.user)
      if (type === 'subscribe') playEventSound('sub')
      // Waits for the final step, so a combo sounds once however long it ran.
      if (type === 'gift' && payload.isFinal) handleGift(payload)
      if (type === 'like') handleLike(payload.total)
    },

    applySettings(next: LegacySettings): void {
      // Has to compare before settings is replaced, as eventOf reads the old value.
      if (next.soundEvents.events.likes.threshold !== eventOf('likes').threshold) likeBucket = 0
      settings = next
    },

    resetSession(): void {
      likeBucket = 0
    },
  }
}
