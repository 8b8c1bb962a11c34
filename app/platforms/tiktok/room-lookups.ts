import type { TikTokLiveConnection } from 'tiktok-live-connector'
import type { Clock } from '#core/clock.ts'
import { type RoomStatus, readRoomStatus } from './connection/room-check.ts'

/** A show begins some seconds late after ten minutes, and up to a minute after a night. A smaller share would use up the key. */
const SHARE_OF_WAIT = 0.03
const ASK_AGAIN_MS = 60_000

type LookUp = TikTokLiveConnection['apiClient']['anchors']['retrieveRoomId']
type Answer = Awaited<ReturnType<LookUp>>

export type RoomLookups = ReturnType<typeof createRoomLookups>

/**
 * Where the site shows its live page to no program, the library asks the signing service. That counts against the
 * streamer's key, and while we wait for a stream there is a look every few seconds. So the site's other answer is
 * enough if it says that the room is live or that there is no such account, and the service is asked ever more rarely,
 * down to once a minute.
 */
export function createRoomLookups({ monotonicNow }: Pick<Clock, 'monotonicNow'>) {
  /** What the signing service has last said of a room that it doesn't call live. */
  let lastAnswer:
    | { question: string; answer: Answer; at: number; waitingSince: number; isDoubted?: true }
    | undefined

  return {
    /** For a look that the streamer has asked for: they may just have gone live. */
    lookAnew(): void {
      lastAnswer = undefined
    },

    /** How long a stream may have gone on while nobody asked. */
    unseenMs: () => (lastAnswer ? Math.min(monotonicNow() - lastAnswer.at, ASK_AGAIN_MS) : 0),

    spareKey(client: TikTokLiveConnection, signApiKey = ''): void {
      const { webClient } = client
      const { anchors } = client.apiClient
      const askSite = webClient.getJsonObjectFromTikTokApi.bind(webClient)
      const askSigner: LookUp = anchors.retrieveRoomId.bind(anchors)
      let room: RoomStatus | undefined

      webClient.getJsonObjectFromTikTokApi = async (...request) => {
        room = undefined
        const answer = await askSite(...request)
        room = readRoomStatus(answer)
        return answer as never
      }

      anchors.retrieveRoomId = async (username, ...options) => {
        const answered = (data: Partial<Answer['data']>) => ({ data }) as Answer
        if (room?.live && room.roomId)
          return answered({ code: 200, ok: true, is_live: true, room_id: room.roomId })
        if (room?.live === false && room.code === 'handle_not_found')
          return answered({ code: 404, ok: false })

        const question = `${signApiKey} ${username}`
        const last = lastAnswer?.question === question ? lastAnswer : undefined
        const now = monotonicNow()
        const isRecent =
          last && now - last.at < Math.min((now - last.waitingSince) * SHARE_OF_WAIT, ASK_AGAIN_MS)
        if (isRecent && !last.isDoubted) return last.answer
        const answer = await askSigner(username, ...options)
        if (answer.status >= 500) {
          // That says nothing about the room, and without an answer we may join the one that has closed. Only once: a
          // restricted one may be live.
          lastAnswer = last && !last.isDoubted ? { ...last, isDoubted: true } : undefined
          return lastAnswer?.answer ?? answer
        }
        lastAnswer = answer.data.is_live
          ? undefined
          : { question, answer, at: now, waitingSince: last?.waitingSince ?? now }
        // Asked for the id alone, the library would join the room that has closed.
        return answer.data.is_live === false ? answered({ ...answer.data, room_id: undefined }) : answer
      }
    },
  }
}
