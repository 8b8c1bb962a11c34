import { afterEach, expect, test } from 'vitest'
import { ROOM_ID } from '#test/live-room/messages.ts'
import { type LiveRoom, startLiveRoom } from '#test/live-room/room.ts'
import { fetchAvailableGifts } from './available-gifts.ts'

let room: LiveRoom
afterEach(() => room.close())

test('asks for the list of the room, signed with the given key', async () => {
  room = await startLiveRoom()
  const gifts = await fetchAvailableGifts('anna', { signApiKey: 'own-key' })
  expect(gifts).toEqual([{ id: 5655, name: 'Rose', diamond_count: 1 }])
  expect(room.platform.requests.at(-1)?.query).toMatchObject({ room_id: ROOM_ID, signature: 'ours' })
  expect(room.signer.requests[0]?.headers['x-api-key']).toBe('own-key')
})

test.each([{ giftList: 200 }, { giftList: 403 }, { signing: 403 }])(
  'answers nothing with %j',
  async trouble => {
    room = await startLiveRoom(trouble)
    expect(await fetchAvailableGifts('anna')).toBeNull()
  },
)

test.each(['lookups', 'signing', 'giftList'])('gives up when %s keeps silent', async step => {
  room = await startLiveRoom({ [step]: 'hang' })
  await expect(fetchAvailableGifts('anna', { timeLimitMs: 300 })).rejects.toThrow(
    'TikTok did not answer in time.',
  )
})
