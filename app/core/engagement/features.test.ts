import { setImmediate as nextTurn } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { createTestEngagement, viewer } from '../../../test/engagement.ts'
import type { TtsMessage } from '../../contracts/engagement.ts'
import type { EngagementFeatures, TtsDecision } from './context.ts'

const hello = { ...viewer, comment: 'hello' }

test('other features hear of events in their turn, and none of their failures costs an event', () => {
  const heard: unknown[] = []
  function fail(name: string): never {
    heard.push(name)
    throw new Error(name)
  }
  const { engagement } = createTestEngagement({
    broadcast: (...message) => heard.push(message[0]) > 0,
    features: {
      timer: { handleEngagementEvent: () => fail('timer') },
      webhooks: { handleEngagementEvent: async () => fail('webhooks') },
      streamInteractions: { handleEngagementEvent: () => fail('interactions') },
      choosePath: { handleTikTokChat: () => fail('vote') },
      spotify: { handleChatCommand: async () => fail('song'), getPublicState: () => null as never },
    },
  })
  expect(engagement.handleChat(hello)).toMatchObject({ message: 'hello' })
  expect(heard).toEqual([
    'timer',
    'engagement-event',
    'webhooks',
    'interactions',
    'multichat-message',
    'vote',
    'song',
    'engagement-state',
  ])
})

test('a message is spoken, counted as a vote and taken as a song request, unless it is only shown', async () => {
  const queue: TtsMessage[] = []
  const effects: string[] = []
  const features: EngagementFeatures = {
    choosePath: { handleTikTokChat: message => effects.push(`vote ${message}`) },
    speech: {
      shouldQueueTts: message => message,
      enqueueTts(_, text) {
        if (queue.length > 0) return null
        queue.push({ text } as TtsMessage)
        return queue[0]!
      },
      getQueue: () => queue,
      resetSession: vi.fn(),
    },
    spotify: { handleChatCommand: async () => ({ ok: true }), getPublicState: () => null as never },
  }
  const { engagement } = createTestEngagement({ features })
  const options = {
    onTtsDecision: ({ status, reason }: TtsDecision) => effects.push(`${status} ${reason}`),
    onSpotifyCommand: () => effects.push('song'),
  }
  engagement.handleChat(hello, { ...options, processEffects: false, history: true })
  expect(effects).toEqual([])
  engagement.handleChat(hello, options)
  engagement.handleChat(hello, { ...options, platform: 'twitch' })
  await nextTurn()
  expect(effects).toEqual(['vote hello', 'queued accepted', 'ignored queue-full', 'song', 'song'])
  expect(engagement.getState().ttsQueue).toMatchObject([{ text: 'hello' }])
})
