import { expect, test, vi } from 'vitest'
import { joinLiveRoom, SIGNED_IN } from '#test/live-room/join.ts'
import { messages, ROOM_ID } from '#test/live-room/messages.ts'
import { startLocalServer } from '#test/local-server.ts'

const typed: object[] = []
const server = await startLocalServer({
  shell: {
    createTikTokPageSource: () => null,
    async sendTikTokChat({ message, username, roomId }) {
      typed.push({ message, username, roomId })
      return { status: 'submitted' }
    },
  },
})
server.settings.updateSettings({
  ...SIGNED_IN,
  customCommands: [{ trigger: '!hello', message: 'Hey {nickname}, welcome in!' }] as never,
})
const room = await joinLiveRoom(server)

test('a command from the wire is answered once: not within its cooldown, and not when it is replayed', async () => {
  const log = vi.spyOn(console, 'log')
  const anna = { handle: 'anna', nickname: 'Anna 🌸' }
  room.chat('earlier', '!hello', { createTime: Date.now() - 60_000 })
  room.chat(anna, '!hello')
  room.chat(anna, '!hello again')
  // Replies leave in order, so one too many would come ahead of this.
  room.chat('ben', '!hello')
  await expect
    .poll(() => typed)
    .toEqual([
      { message: 'Hey Anna 🌸, welcome in!', username: 'streamer', roomId: ROOM_ID },
      { message: 'Hey ben, welcome in!', username: 'streamer', roomId: ROOM_ID },
    ])
  expect(log).toHaveBeenCalledWith('[CUSTOM COMMAND] ignored reason=cooldown')
  expect(server.engagement.getState().chat).toHaveLength(4)
})

test('a banner from the wire is a subscription', async () => {
  room.send(messages.superFan('cleo'), messages.superFan('cleo'), messages.share('cleo'))
  await expect.poll(() => server.engagement.getState().counters).toMatchObject({ subscribers: 1, shares: 1 })
})
