import type { StreamChange } from '#core/analytics/recorder.ts'
import { openStore } from '#core/analytics/store/schema.ts'
import { createWrites } from '#core/analytics/store/writes.ts'

const DAY_MS = 86_400_000
const LIVE_MS = 2 * 3_600_000

interface History {
  streams: number
  viewers: number
  viewersPerStream: number
}

/** Writes one stream a day of "streamer", back from now. */
export function writeHistory(path: string, { streams, viewers, viewersPerStream }: History): void {
  const db = openStore(path)
  const { write } = createWrites(db)
  for (let day = 0; day < streams; day++) {
    const at = Date.now() - day * DAY_MS
    const entries: StreamChange['entries'] = Array.from({ length: viewersPerStream }, (_, seat) => {
      const number = (day * 53 + seat) % viewers
      const viewer = {
        id: `${number}`,
        username: `fan.${number}`,
        displayName: `Fan ${number}`,
        avatarUrl: '',
      }
      return { at, viewer, coins: (number * day * 7) % 90, gifts: 1, likes: number % 400, chats: seat % 5 }
    })
    entries.push({ at, joins: 3 * viewersPerStream, audience: viewersPerStream, follows: day % 40 })
    const stream = { streamer: 'earlier-key', room: `${day}`, handle: 'streamer' }
    write([{ stream, from: at, until: at, liveMs: LIVE_MS, endedAt: at, entries }], at)
  }
  db.close()
}
