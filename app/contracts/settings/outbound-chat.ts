/*
 * Bounds the settings for outgoing chat and carries over an older cooldown, which must happen on
 * the raw settings first because the normalizer always fills in `cooldownMs`, and a present one
 * wins.
 */
import { clampInteger, isRecord, type JsonRecord, recordOf } from '../readers.ts'

export interface OutboundChatSettings {
  cooldownMs: number
  maxQueueLength: number
}

export const outboundChatDefaults: OutboundChatSettings = { cooldownMs: 15000, maxQueueLength: 20 }

export function normalizeOutboundChat(value: unknown): OutboundChatSettings {
  const section = recordOf(value)
  return {
    cooldownMs: clampInteger(section.cooldownMs, 0, 600_000, outboundChatDefaults.cooldownMs),
    maxQueueLength: clampInteger(section.maxQueueLength, 1, 100, outboundChatDefaults.maxQueueLength),
  }
}

/** The pause between lines once belonged to the chat battle. What the streamer chose there still counts. */
export function migrateLegacyOutboundChatCooldown(settings: JsonRecord): JsonRecord {
  const { battle } = settings
  const outboundChat = recordOf(settings.outboundChat)
  // The key alone decides, so even a null `cooldownMs` blocks the move. The old value is copied
  // unchecked and bounded only by `normalizeOutboundChat`.
  if (!isRecord(battle) || !('chatRateLimitMs' in battle) || 'cooldownMs' in outboundChat) return settings
  return { ...settings, outboundChat: { ...outboundChat, cooldownMs: battle.chatRateLimitMs } }
}
