import { setImmediate as nextTurn } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createTestEngagement, viewer } from '#test/features/engagement.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { tolerate } from '../tolerate.ts'
import { RETRACT_MS } from './engagement.ts'

const hello = { ...viewer, comment: 'hello' }

test('other features hear of events in their turn, and a failure costs a log line but no event', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  onTestFinished(() => warn.mockRestore())
  const heard: unknown[] = []
  function fail(name: string): never {
    heard.push(name)
    throw new Error(`no\n${name}`)
  }
  const { engagement } = createTestEngagement({
    broadcast: (...message) => heard.push(message[0]),
    beforePages: () => fail('timer'),
    afterPages() {
      tolerate('a webhook', async () => fail('webhooks'))
      fail('interactions')
    },
    runChatEffects: () => fail('vote'),
  })
  expect(engagement.handle('chat', hello)).toMatchObject({ message: 'hello' })
  await nextTurn()
  expect(heard).toEqual([
    'timer',
    'engagement-event',
    'webhooks',
    'interactions',
    'multichat-message',
    'vote',
    'engagement-state',
  ])
  expect(warn).toHaveBeenCalledTimes(4)
  expect(warn).toHaveBeenLastCalledWith('[engines] a webhook failed: no webhooks')
})

test('a snapshot that fails costs a log line where nobody waits for it, and else its caller hears of it', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  onTestFinished(() => warn.mockRestore())
  const { advance, clock } = createManualClock()
  const { engagement } = createTestEngagement({
    ...clock,
    getSpotifyState() {
      throw new Error('no songs')
    },
  })
  expect(engagement.handle('chat', hello)).toMatchObject({ message: 'hello' })
  await nextTurn()
  engagement.handle('like', viewer)
  advance(250)
  engagement.scheduleSimulationRetract('sim')
  engagement.recordUndo('sim', () => {})
  advance(RETRACT_MS)
  expect(warn.mock.calls).toEqual([
    ['[engines] a snapshot failed: no songs'],
    ['[engines] a snapshot failed: no songs'],
    ['[engines] taking a simulation back failed: no songs'],
  ])
  expect(engagement.reset).toThrow('no songs')
})

test('a message has its effects, unless it is only shown', () => {
  const effects: string[] = []
  const { engagement } = createTestEngagement({
    runChatEffects: (message, { platform }) => effects.push(`${platform} ${message}`),
  })
  engagement.handle('chat', hello, { processEffects: false, history: true })
  engagement.handle('chat', hello)
  engagement.handle('chat', hello, { platform: 'twitch' })
  expect(effects).toEqual(['tiktok hello', 'twitch hello'])
})
