import { aliasReader, compactText } from './aliases.ts'
import { hasBlockedKey } from './blocked-keys.ts'
import { withPlainPrefix } from './command-text.ts'
import { clamp, isRecord, type JsonRecord, readInteger, readNumber } from './readers.ts'

/**
 * When something responds to the live stream, and to whom. The timer, alerts, webhooks and keystroke interactions
 * all store this rule; cooldown and queue limit are theirs to apply.
 */

export type TriggerKind =
  | 'follows'
  | 'likes'
  | 'share'
  | 'sub'
  | 'gift'
  | 'gift_min'
  | 'gift_specific'
  | 'join'
  | 'first'
  | 'chat_command'
  | 'shop'

const EVENT_ALIASES: Record<TriggerKind, readonly string[]> = {
  follows: ['follow'],
  likes: ['like'],
  share: ['shares'],
  sub: ['subscribe', 'subscriber'],
  gift: ['gift_any'],
  gift_min: ['gift_minimum'],
  gift_specific: ['specific_gift'],
  join: ['member'],
  first: ['first_activity'],
  chat_command: ['command'],
  shop: ['shop_purchase', 'tiktok_shop'],
}

export type TriggerAudience = 'everyone' | 'follower' | 'sub' | 'mod' | 'top' | 'specific'

const WHO_ALIASES: Record<TriggerAudience, readonly string[]> = {
  everyone: ['all', 'all_users'],
  follower: ['followers'],
  sub: ['subscriber', 'subscribers'],
  mod: ['mods', 'moderator', 'moderators'],
  top: ['top_gifter'],
  specific: ['user'],
}

export const CHAT_COMMAND_PREFIXES: readonly string[] = ['.', '/', '!', '-']
export const MAX_COOLDOWN_SECONDS = 60

/** A parameter of another kind of event stays in the rule, so that an editor finds it again on switching back. */
export interface TriggerRule {
  event: TriggerKind
  who: TriggerAudience
  cooldownSeconds: number
  queueLimit: number
  /** A handle or a viewer id, without at-sign. */
  specificUser?: string
  /** How many of the top gifters the audience `top` admits. */
  topGifterCount: number
  /** Coins for a single gift; always there for `gift_min`. */
  coinThreshold?: number
  /** `gift_min` only; null: no upper bound. */
  maxCoinThreshold?: number | null
  /** Likes in one event; always there for `likes`. */
  likeThreshold?: number
  /** `gift_specific` has the id, the name or both. */
  specificGiftId?: string
  specificGift?: string
  /** The whole chat message, prefix included; always there for `chat_command`. */
  command?: string
}

/** However fast a viewer taps, TikTok tells of so many likes at a time at most. */
export const MOST_LIKES_AT_ONCE = 15
export const LIKES_AT_ONCE_HINT = `TikTok reports at most ${MOST_LIKES_AT_ONCE} likes of a viewer at a time.`

export type TriggerRefusal =
  | 'invalid-trigger'
  | 'unsupported-event'
  | 'unsupported-who'
  | 'missing-coin-threshold'
  | 'invalid-coin-range'
  | 'missing-specific-gift'
  | 'missing-chat-command'

export type NormalizedTrigger =
  { ok: true; trigger: TriggerRule; reason: 'ok' } | { ok: false; trigger: null; reason: TriggerRefusal }

const readKind = aliasReader(EVENT_ALIASES)
const readAudience = aliasReader(WHO_ALIASES)

/** Handles and ids are typed with and without at-sign. */
export function withoutAtSign(value: unknown): string {
  return compactText(value).replace(/^[@ ]+/, '')
}

function atLeastOne(value: unknown): number {
  return Math.max(1, Math.floor(readNumber(value) ?? 1))
}

type Parameters = Partial<TriggerRule> | TriggerRefusal

function coinRange(input: JsonRecord): Parameters {
  const lowest = input.coinThreshold || input.coins || input.minCoins
  const coinThreshold = readNumber(lowest) ?? 0
  if (coinThreshold <= 0) return 'missing-coin-threshold'
  const highest = input.maxCoinThreshold ?? ''
  if (highest === '') return { coinThreshold, maxCoinThreshold: null }
  const min = readInteger(lowest)
  const max = readInteger(highest)
  if (min === undefined || max === undefined || max < min) return 'invalid-coin-range'
  return { coinThreshold: min, maxCoinThreshold: max }
}

function giftChoice(input: JsonRecord): Parameters {
  const specificGiftId = compactText(input.specificGiftId || input.giftId).slice(0, 120)
  const specificGift = compactText(input.specificGift || input.giftName || input.name).slice(0, 120)
  if (!specificGiftId && !specificGift) return 'missing-specific-gift'
  return { ...(specificGiftId && { specificGiftId }), ...(specificGift && { specificGift }) }
}

function chatCommand(input: JsonRecord): Parameters {
  const typed = compactText(input.command || input.chatCommand || input.trigger || input.specificCommand)
  const command = withPlainPrefix(typed).slice(0, 80)
  return CHAT_COMMAND_PREFIXES.includes(command.charAt(0)) ? { command } : 'missing-chat-command'
}

/** What a kind of event needs beyond the common fields. */
const OWN_PARAMETERS: Partial<Record<TriggerKind, (input: JsonRecord) => Parameters>> = {
  gift_min: coinRange,
  gift_specific: giftChoice,
  chat_command: chatCommand,
  likes: input => ({
    likeThreshold: atLeastOne(
      input.likeThreshold || input.likesThreshold || input.minLikes || input.likeCount || input.count,
    ),
  }),
}

function keptParameters(input: JsonRecord): Partial<TriggerRule> {
  const specificGift = compactText(input.specificGift || input.giftName).slice(0, 120)
  return {
    ...('coinThreshold' in input && { coinThreshold: clamp(input.coinThreshold, 0, Number.MAX_VALUE) }),
    ...('likeThreshold' in input && { likeThreshold: clamp(input.likeThreshold, 0, Number.MAX_VALUE) }),
    ...(specificGift && { specificGift }),
  }
}

function refused(reason: TriggerRefusal): NormalizedTrigger {
  return { ok: false, trigger: null, reason }
}

/** Reads a rule from a settings file, a request or a page. Only what comes out of here is matched or stored. */
export function normalizeTrigger(input: unknown): NormalizedTrigger {
  if (!isRecord(input) || hasBlockedKey(input)) return refused('invalid-trigger')
  const event = readKind(input.event || input.type)
  if (!event) return refused('unsupported-event')
  const who = readAudience(input.who || input.role || 'everyone')
  if (!who) return refused('unsupported-who')
  const own = OWN_PARAMETERS[event]?.(input) ?? {}
  if (typeof own === 'string') return refused(own)

  const specificUser = withoutAtSign(input.specificUser || input.username || input.user).slice(0, 80)
  const trigger: TriggerRule = {
    event,
    who,
    cooldownSeconds: clamp(input.cooldownSeconds, 10, MAX_COOLDOWN_SECONDS, 10),
    queueLimit: Math.floor(clamp(input.queueLimit, 1, 100, 25)),
    ...(specificUser && { specificUser }),
    topGifterCount: atLeastOne(input.topGifterCount || input.topGifterLimit),
    ...keptParameters(input),
    ...own,
  }
  return { ok: true, trigger, reason: 'ok' }
}
