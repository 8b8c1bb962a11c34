import type { SoundEventKey } from './sound-events.ts'

/** What a viewer's event can be narrowed by: the handles of the viewers that the alert is for; none: all. */
interface ViewerTrigger {
  usernames: string[]
}

export interface GiftAlertTrigger extends ViewerTrigger {
  kind: 'gift'
  giftId: string | null
  giftName: string | null
  giftIcon: string | null
}

export interface AnyGiftAlertTrigger extends ViewerTrigger {
  kind: 'any_gift'
  coinsMin: number
  coinsMax: number | null
  /** Whether the coins are those of one gift or of the whole send. */
  valueMode: 'unit' | 'total'
}

export interface EmoteAlertTrigger extends ViewerTrigger {
  kind: 'emote'
  emoteKind: 'all' | 'fan_club' | 'super_fan'
  emoteId: string | null
}

export interface LevelUpAlertTrigger extends ViewerTrigger {
  kind: 'gifter_level_up' | 'fan_level_up'
  minLevel: number | null
  maxLevel: number | null
}

export interface LikeAlertTrigger extends ViewerTrigger {
  kind: 'like'
  likeMode: 'burst' | 'milestone'
  likeThreshold: number
}

export interface DiamondsAlertTrigger extends ViewerTrigger {
  kind: 'treasure_chest' | 'portal'
  diamondsMin: number | null
  diamondsMax: number | null
}

export interface PlainAlertTrigger extends ViewerTrigger {
  kind: 'follow' | 'share' | 'subscribe' | 'super_fan_box' | 'join' | 'pinned_comment' | 'shop_purchase'
}

/** Events of the room rather than of one viewer. */
export interface RoomAlertTrigger {
  kind: 'battle_start' | 'battle_win' | 'battle_lose' | 'poll_start' | 'poll_end'
}

export type SoundAlertTrigger =
  | GiftAlertTrigger
  | AnyGiftAlertTrigger
  | EmoteAlertTrigger
  | LevelUpAlertTrigger
  | LikeAlertTrigger
  | DiamondsAlertTrigger
  | PlainAlertTrigger
  | RoomAlertTrigger

export type SoundAlertKind = SoundAlertTrigger['kind']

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
