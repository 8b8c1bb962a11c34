import { isRecord, recordOf, textOf } from '#contracts/readers.ts'
import type { Clock } from '#core/clock.ts'
import { isNetworkFailure } from '#core/diagnostics/classifier.ts'
import { BROWSER_USER_AGENT } from '#core/engagement/follower-total.ts'
import { readJson } from '#core/read-up-to.ts'
import { liveAddresses, PLATFORM } from '../addresses.ts'
import { withDeadline } from './deadline.ts'

const PAGE_LIVE_CHECK_TIMEOUT_MS = 5000
/** The browser may have to start first. Only where no other transport waits for its turn. */
const ONLY_CHECK_TIMEOUT_MS = 20_000
/** On air, and paused. */
const PAGE_LIVE_STATUSES = [2, 3]

/** A check that failed says nothing about the stream, so it is kept apart from "not_live". */
export type RoomStatus =
  | { live: true; roomId: string | null }
  | { live: false; code: 'not_live' | 'handle_not_found' | 'network_unreachable' | 'unknown' }

export function readRoomStatus(answer: unknown): RoomStatus {
  if (!isRecord(answer)) return { live: false, code: 'unknown' }
  if (Number(answer.statusCode) !== 0) {
    return { live: false, code: answer.message === 'user_not_found' ? 'handle_not_found' : 'unknown' }
  }
  const data = recordOf(answer.data)
  const user = recordOf(data.user)
  // The answer tells it in two places. The live client reads the second.
  const status = user.status ?? recordOf(data.liveRoom).status
  if (!PAGE_LIVE_STATUSES.includes(Number(status))) return { live: false, code: 'not_live' }
  return { live: true, roomId: textOf(user.roomId) || null }
}

export type SiteFetch = (address: string, options: RequestInit) => Promise<Response>

const ROOM_PATH = '/api-live/user/room/?aid=1988&sourceType=54&uniqueId='

/** What the site tells about a streamer's room. Null when it refuses to. */
async function askForRoom(
  username: string,
  { site, fetch, signal }: { site: string; fetch: SiteFetch; signal: AbortSignal },
): Promise<unknown> {
  const headers = { Accept: 'application/json', 'User-Agent': BROWSER_USER_AGENT }
  const response = await fetch(site + ROOM_PATH + encodeURIComponent(username), { headers, signal })
  return response.ok ? readJson(response) : null
}

async function check(
  username: string,
  deps: Clock & { fetch: SiteFetch; site: string; timeLimitMs: number },
): Promise<RoomStatus> {
  try {
    const ask = (signal: AbortSignal) => askForRoom(username, { ...deps, signal })
    return readRoomStatus(await withDeadline(deps, deps.timeLimitMs, ask))
  } catch (error) {
    return { live: false, code: isNetworkFailure(error) ? 'network_unreachable' : 'unknown' }
  }
}

/** Asks TikTok's web site, which takes no key and no session. Never fails. */
export function checkRoomLive(username: string, deps: Clock & { fetch: SiteFetch }): Promise<RoomStatus> {
  return check(username, { ...deps, site: liveAddresses().site, timeLimitMs: PAGE_LIVE_CHECK_TIMEOUT_MS })
}

/** To a stranger, a restricted room is offline, and the site may answer no program at all. */
export function checkRoomAsStreamer(
  username: string,
  { isOnlyWay, ...deps }: Clock & { fetch: SiteFetch; isOnlyWay: boolean },
): Promise<RoomStatus> {
  const timeLimitMs = isOnlyWay ? ONLY_CHECK_TIMEOUT_MS : PAGE_LIVE_CHECK_TIMEOUT_MS
  return check(username, { ...deps, site: PLATFORM.site, timeLimitMs })
}

/** Also of a room that is offline. Empty when nobody tells. */
export async function findRoomIdAsStreamer(
  username: string,
  how: { fetch: SiteFetch; signal: AbortSignal },
): Promise<string> {
  const answer = await askForRoom(username, { ...how, site: PLATFORM.site })
  return textOf(recordOf(recordOf(recordOf(answer).data).user).roomId)
}
