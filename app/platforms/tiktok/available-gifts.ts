import { once } from 'node:events'
import { createLiveClient } from './live-client.ts'

/** Enough for every way in which the client looks for the room. */
const TIME_LIMIT_MS = 30_000

/** The gifts that viewers can send in this streamer's room, as the platform lists them. */
export async function fetchAvailableGifts(username: string, timeLimitMs = TIME_LIMIT_MS): Promise<unknown> {
  async function ask(): Promise<unknown> {
    const client = await createLiveClient(username)
    await client.fetchRoomId()
    // It fails when the answer holds no list, and quotes the whole signed address to whoever reads the message.
    return client.fetchAvailableGifts().catch(() => null)
  }

  async function giveUp(): Promise<never> {
    await once(AbortSignal.timeout(timeLimitMs), 'abort')
    throw new Error('TikTok did not answer in time.')
  }

  return Promise.race([ask(), giveUp()])
}
