import type { ChatPayload } from '#contracts/engagement.ts'
import { tolerate } from '../tolerate.ts'
import { type EngagementContext, type EngagementOptions, throttledEventFlags } from './context.ts'
import type { LiveRecords } from './live-records.ts'
import { cleanText } from './raw-fields.ts'
import { MAX_CHAT, withNewest } from './session.ts'
import { publicUser } from './viewers.ts'

const MAX_MESSAGE_LENGTH = 1000

export function handleChat(
  context: EngagementContext,
  raw: LiveRecords['chat'],
  options: EngagementOptions,
): ChatPayload | null {
  const viewer = context.userFrom(raw, options.platform)
  const message = cleanText(raw.comment, MAX_MESSAGE_LENGTH)
  if (!viewer || !message) return null

  const payload: ChatPayload = {
    id: context.nextId('chat'),
    platform: viewer.platform,
    user: publicUser(viewer),
    message,
    timestamp: context.wallNow(),
    ...throttledEventFlags(options),
  }
  context.simulations.apply(options.simId, session => {
    session.chat = withNewest(session.chat, payload, MAX_CHAT)
  })
  // Keys, the timer, webhooks, alerts and sounds all react to the event; whatever shows chat takes the message.
  if (!options.isOwnLine) context.emitEvent('chat', payload)
  context.broadcast('multichat-message', payload)
  if (options.processEffects !== false) {
    tolerate('an effect of a chat message', () => context.runChatEffects(message, viewer, options))
  }
  context.emitState()
  return payload
}
