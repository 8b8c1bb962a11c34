import type { ChatPayload } from '../../contracts/engagement.ts'
import type { JsonRecord } from '../../contracts/settings/values.ts'
import { type EngagementContext, type EngagementOptions, eventFlags, tolerate } from './context.ts'
import { cleanText } from './raw-fields.ts'
import { MAX_CHAT, withNewest } from './session.ts'
import { publicUser, type ViewerRecord } from './viewers.ts'

const MAX_MESSAGE_LENGTH = 1000

/** What a message can bring about beyond being shown. */
function runChatEffects(
  { features }: EngagementContext,
  message: string,
  viewer: ViewerRecord,
  options: EngagementOptions,
): void {
  const { choosePath, speech, spotify } = features
  if (viewer.platform === 'tiktok') tolerate(() => choosePath?.handleTikTokChat(message, viewer))
  tolerate(() => {
    const line = speech?.shouldQueueTts(message, viewer, options)
    if (!speech || !line) return
    const isQueued = speech.enqueueTts(viewer, line) !== null
    options.onTtsDecision?.(
      isQueued ? { status: 'queued', reason: 'accepted' } : { status: 'ignored', reason: 'queue-full' },
    )
  })
  tolerate(async () => {
    const result = await spotify?.handleChatCommand(message, viewer)
    if (result) options.onSpotifyCommand?.(result, viewer)
  })
}

export function handleChat(
  context: EngagementContext,
  raw: JsonRecord,
  options: EngagementOptions,
): ChatPayload | null {
  const viewer = context.userFrom(raw, options.platform)
  const message = cleanText(raw.comment || raw.message || raw.text, MAX_MESSAGE_LENGTH)
  if (!viewer || !message) return null

  const payload: ChatPayload = {
    id: context.nextId('chat'),
    platform: viewer.platform,
    user: publicUser(viewer),
    message,
    timestamp: context.now(),
    ...eventFlags(options),
  }
  context.simulations.apply(options.simId, session => {
    session.chat = withNewest(session.chat, payload, MAX_CHAT)
  })
  context.emitEvent('chat', payload)
  context.broadcast('multichat-message', payload)
  if (options.processEffects !== false) runChatEffects(context, message, viewer, options)
  context.emitState()
  return payload
}
