import { expect, onTestFinished, test } from 'vitest'
import { createTestRouting } from '#test/features/routing.ts'

test('only a live line starts a battle, and its opening is typed into the room', async () => {
  const { connect, battle, typed } = createTestRouting()
  onTestFinished(battle.close)
  const start = { uniqueId: 'anna', userId: '1', comment: '!chat start' }
  connect({ isReplayedEvent: () => true }).emit('chat', start)
  expect(battle.getBattleStatus().active).toBe(false)
  connect().emit('chat', start)
  await expect.poll(() => typed).toMatchObject([{ message: expect.stringContaining('Type !join to enter!') }])
})
