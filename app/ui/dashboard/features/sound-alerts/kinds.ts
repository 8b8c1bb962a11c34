import {
  normalizeSoundAlertTrigger,
  type SoundAlertKind,
  type SoundAlertTrigger,
} from '#contracts/settings/sound-alert-trigger.ts'
import { MOST_LIKES_AT_ONCE } from '#contracts/trigger-rules.ts'

interface KindInfo {
  label: string
  hint: string
  icon: string
}

/** In the order in which the dialog offers them. Null: no event brings it about, but a stored rule may name it. */
const KIND_INFO = {
  gift: { label: 'Specific gift', hint: 'One gift you pick', icon: '🎁' },
  any_gift: { label: 'Any gift', hint: 'Gifts inside a coin range', icon: '🪙' },
  follow: { label: 'New follower', hint: 'Someone follows you', icon: '➕' },
  share: { label: 'Share', hint: 'Someone shares your live', icon: '↗' },
  subscribe: { label: 'New Super Fan', hint: 'Someone becomes a Super Fan', icon: '⭐' },
  join: { label: 'Viewer joins', hint: 'Someone joins your live', icon: '👋' },
  like: { label: 'Likes', hint: 'Likes on your live', icon: '❤️' },
  gifter_level_up: { label: 'Gifter level-up', hint: 'A viewer reaches a new gifter level', icon: '🏅' },
  fan_level_up: { label: 'Fan Club level-up', hint: 'A member reaches a new Fan Club level', icon: '💜' },
  battle_start: { label: 'Battle starts', hint: 'A battle opens on your live', icon: '⚔️' },
  battle_win: { label: 'Battle won', hint: 'You win a battle', icon: '🏆' },
  battle_lose: { label: 'Battle lost', hint: 'You lose a battle', icon: '😢' },
  pinned_comment: { label: 'Pinned comment', hint: 'A comment gets pinned', icon: '📌' },
  treasure_chest: { label: 'Treasure box', hint: 'A viewer sends a treasure box', icon: '📦' },
  super_fan_box: null,
  emote: null,
  portal: null,
  poll_start: null,
  poll_end: null,
  shop_purchase: null,
} satisfies Record<SoundAlertKind, KindInfo | null>

/** Whatever plays alerts takes only these, so none can work and not be offered. */
export type AvailableKind = {
  [Kind in SoundAlertKind]: (typeof KIND_INFO)[Kind] extends null ? never : Kind
}[SoundAlertKind]

export const isAvailable = (kind: SoundAlertKind) => KIND_INFO[kind] !== null

export const AVAILABLE_KINDS = (Object.keys(KIND_INFO) as SoundAlertKind[]).filter(isAvailable)

export const kindInfo = (kind: SoundAlertKind): KindInfo =>
  KIND_INFO[kind] ?? { label: kind.replaceAll('_', ' '), hint: '', icon: '🔔' }

export function newTrigger(kind: SoundAlertKind): SoundAlertTrigger {
  // The one trigger that is not valid until the streamer has chosen.
  if (kind === 'gift') return { kind, giftId: null, giftName: null, giftIcon: null, usernames: [] }
  return normalizeSoundAlertTrigger({ kind, likeThreshold: MOST_LIKES_AT_ONCE })
}
