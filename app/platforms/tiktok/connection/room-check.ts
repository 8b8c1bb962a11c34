import { isRecord, recordOf, textOf } from '../../../contracts/settings/values.ts'
import type { Clock } from '../../../core/clock.ts'
import { BROWSER_USER_AGENT } from '../../../core/engagement/follower-total.ts'
import { readJson } from '../../../core/read-up-to.ts'
import { liveAddresses } from '../addresses.ts'
import { withDeadline } from './deadline.ts'

const PAGE_LIVE_CHECK_TIMEOUT_MS = 5000
/** On air, and paused. */
const PAGE_LIVE_STATUSES = [2, 3]

/** A check that failed says nothing about the stream, so it is kept apart from "not_live". */
export type RoomStatus =
  { live: true; roomId: string | null } | { live: false; code: 'not_live' | 'handle_not_found' | 'unknown' }

function readRoomStatus(answer: unknown): RoomStatus {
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

/** Asks TikTok's web site, which takes no key and no session. Never fails. */
export async function checkRoomLive(
  username: string,
  deps: Clock & { fetch: typeof fetch },
): Promise<RoomStatus> {
  const { fetch } = deps
  const query = `aid=1988&sourceType=54&uniqueId=${encodeURIComponent(username)}`
  try {
    return await withDeadline(deps, PAGE_LIVE_CHECK_TIMEOUT_MS, async signal => {
      const response = await fetch(`${liveAddresses().site}/api-live/user/room/?${query}`, {
        headers: { Accept: 'application/json', 'User-Agent': BROWSER_USER_AGENT },
        signal,
      })
      return readRoomStatus(response.ok ? await readJson(response) : null)
    })
  } catch {
    return { live: false, code: 'unknown' }
  }
}
