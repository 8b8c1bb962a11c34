/** One fixed sound an event, from before there were sound alerts. The streamer can turn them into alerts. */
export const SOUND_EVENT_KEYS = ['follow', 'sub', 'anyGift', 'heartMe', 'galaxy', 'likes'] as const
export type SoundEventKey = (typeof SOUND_EVENT_KEYS)[number]

export interface LegacySoundEvent {
  enabled: boolean
  soundId: string | null
  volume: number
}

/** The event of one certain gift, known by its id or its name. */
export interface GiftSoundEvent extends LegacySoundEvent {
  giftId: string | null
}

export interface AnyGiftSoundEvent extends LegacySoundEvent {
  /** Coins of one gift. */
  threshold: number | null
  maxThreshold: number | null
}

export interface LikesSoundEvent extends LegacySoundEvent {
  /** The sound plays each time the session's likes pass a multiple of it. */
  threshold: number | null
}

export interface SoundEventsSettings {
  /** Carried along; whether an event plays depends on its own switch. */
  enabled: boolean
  events: {
    follow: LegacySoundEvent
    sub: LegacySoundEvent
    anyGift: AnyGiftSoundEvent
    heartMe: GiftSoundEvent
    galaxy: GiftSoundEvent
    likes: LikesSoundEvent
  }
}

const silent = { enabled: false, soundId: null, volume: 100 }

export const soundEventsDefaults: SoundEventsSettings = {
  enabled: false,
  events: {
    follow: { ...silent },
    sub: { ...silent },
    anyGift: { ...silent, threshold: null, maxThreshold: null },
    heartMe: { ...silent, giftId: null },
    galaxy: { ...silent, giftId: null },
    likes: { ...silent, threshold: null },
  },
}
