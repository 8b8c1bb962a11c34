import { createLiveClient } from './live-client.ts'

/** Enough for every way in which the client looks for the room. */
const TIME_LIMIT_MS = 30_000

interface GiftListOptions {
  signApiKey?: string
  /** Saves the lookup. */
  roomId?: string
  timeLimitMs?: number
}

/**
 * The gifts that viewers can send in this streamer's room, as the platform lists them. Asked as a stranger: the
 * request has to be signed, and the client would hand a session to the signing service for that.
 */
export async function fetchAvailableGifts(
  username: string,
  { signApiKey, roomId, timeLimitMs = TIME_LIMIT_MS }: GiftListOptions = {},
): Promise<unknown> {
  const signal = AbortSignal.timeout(timeLimitMs)
  try {
    const client = await createLiveClient(username, { signApiKey, signal })
    client.webClient.roomId = roomId ?? (await client.fetchRoomId())
    // It fails when the answer holds no list, and quotes the whole signed address to whoever reads the message.
    return await client.fetchAvailableGifts().catch(() => {
      signal.throwIfAborted()
      return null
    })
  } catch (error) {
    throw signal.aborted ? new Error('TikTok did not answer in time.') : error
  }
}
