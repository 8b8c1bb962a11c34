import { recordOf } from '#contracts/readers.ts'
import { isNetworkFailure } from '#core/diagnostics/classifier.ts'
import { readJson } from '#core/read-up-to.ts'
import { PLATFORM } from './addresses.ts'
import { findRoomIdAsStreamer, type SiteFetch } from './connection/room-check.ts'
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

const NO_KEY = 'The signing service gives no gift list without a key'

async function askAsStreamer(username: string, fetch: SiteFetch, signal: AbortSignal): Promise<unknown[]> {
  const roomId = await findRoomIdAsStreamer(username, { fetch, signal })
  const query = new URLSearchParams({ aid: '1988', app_name: 'tiktok_web', room_id: roomId })
  const response = await fetch(`${PLATFORM.webcast}/webcast/gift/list/?${query}`, { signal })
  if (!response.ok) throw new Error(`${NO_KEY}, and TikTok refused it too (status ${response.status}).`)
  const answer: unknown = await readJson(response).catch(() => null)
  const { gifts } = recordOf(recordOf(answer).data)
  if (!Array.isArray(gifts)) throw new Error(`${NO_KEY}, and TikTok's own answer held none.`)
  return gifts
}

/** For who has no signing key: the platform's own pages get the list without one. */
export async function fetchGiftsWithoutKey(
  username: string,
  fetchAsStreamer: SiteFetch | undefined,
  timeLimitMs = TIME_LIMIT_MS,
): Promise<unknown> {
  const signed = await fetchAvailableGifts(username, { timeLimitMs }).catch(() => null)
  if (Array.isArray(signed)) return signed
  if (!fetchAsStreamer) throw new Error(`${NO_KEY}. Sign in to TikTok, or save a key in Settings.`)
  const signal = AbortSignal.timeout(timeLimitMs)
  try {
    return await askAsStreamer(username, fetchAsStreamer, signal)
  } catch (error) {
    if (signal.aborted) throw new Error('TikTok did not answer in time.')
    throw isNetworkFailure(error)
      ? new Error('TikTok could not be reached. Check your internet connection.')
      : error
  }
}
