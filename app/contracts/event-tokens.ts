import type { TriggerEvent } from './trigger-matcher.ts'

/** Placeholders, braces included, and what one event puts in their place. */
export type TokenMap = Record<`{${string}}`, string>

export function buildTokenMap({ type, payload }: TriggerEvent): TokenMap {
  const { user, gift, message = '' } = payload
  const username = user?.username || user?.displayName || ''
  const nickname = user?.displayName || username
  const comment = message.trim()
  const giftName = gift?.name ?? ''
  // Other events count other things in the same fields.
  const likes = type === 'like' ? payload : {}
  const likeCount = String(likes.count ?? 0)
  const totalLikeCount = String(likes.total ?? 0)
  return {
    '{nickname}': nickname,
    '{username}': username,
    '{uniqueId}': username,
    '{comment}': comment,
    '{commandText}': comment,
    '{giftName}': giftName,
    '{giftname}': giftName,
    '{giftId}': gift?.id ?? '',
    '{repeatCount}': String(payload.repeatCount ?? 1),
    '{coins}': String(gift?.coins ?? 0),
    '{likeCount}': likeCount,
    '{likecount}': likeCount,
    '{totalLikeCount}': totalLikeCount,
    '{totallikecount}': totalLikeCount,
    '{eventType}': type,
    '{value1}': nickname,
    '{value2}': comment,
    '{value3}': giftName,
  }
}

/** In one pass: a viewer who is called "{comment}" must not have that replaced in turn. */
export function applyTokens(template: string, tokens: TokenMap): string {
  return template.replace(/\{\w+\}/g, token => tokens[token as keyof TokenMap] ?? token)
}

/** For addresses: what a viewer wrote stays inside its own part of the address. */
export function applyUrlTokens(template: string, tokens: TokenMap): string {
  const encoded = Object.entries(tokens).map(([token, value]) => [
    token,
    // An emoji that was cut in half can't be encoded.
    encodeURIComponent(value.toWellFormed()),
  ])
  return applyTokens(template, Object.fromEntries(encoded))
}
