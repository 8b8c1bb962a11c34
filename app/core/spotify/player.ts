import { createTurns } from '#contracts/in-turn.ts'
import type { Clock } from '../clock.ts'
import type { Outcome } from './link.ts'
import type { Playback, Track, WebApi } from './web-api.ts'

/** Spotify's queue may take a moment to show what was added. */
const QUEUE_LAG_MS = 15_000
/** How far a track can have come when we first see it. */
const JUST_BEGUN_MS = 15_000

export interface SongRequest {
  track: Track
  /** Platform and id. */
  requester: string
  requestedBy: string
  requestedAt: number
}

export type Player = ReturnType<typeof createPlayer>

/** What Spotify plays, and the requests that wait in its queue. It knows nothing of requesters, so we keep the list. */
export function createPlayer(
  api: WebApi,
  { wallNow, monotonicNow }: Pick<Clock, 'wallNow' | 'monotonicNow'>,
) {
  let playback: Playback | undefined
  let readAt = wallNow()
  /** Outlasts a silence, so that a track which goes on afterwards is no new one. */
  let last: { playback: Playback; request?: SongRequest } | undefined
  let waiting: SongRequest[] = []
  const inTurn = createTurns()

  /** The same track counts when it has started over: viewers do ask for the song that is playing. */
  function hasBegun({ track, progressMs }: Playback): boolean {
    if (track.uri !== last?.playback.track.uri) return true
    const hasStartedOver = progressMs < JUST_BEGUN_MS && progressMs < last.playback.progressMs
    return hasStartedOver && waiting[0]?.track.uri === track.uri
  }

  function takeRequest({ uri }: Track): SongRequest | undefined {
    const index = waiting.findIndex(request => request.track.uri === uri)
    const request = waiting[index]
    waiting = waiting.slice(index + 1)
    return request
  }

  /** The streamer can clear the queue in Spotify, and those requests would count against the limits for ever. */
  async function dropMissing(): Promise<void> {
    const recent = monotonicNow() - QUEUE_LAG_MS
    const queued = await api.readQueuedUris()
    if (!queued.ok) return
    waiting = waiting.filter(
      ({ track, requestedAt }) => requestedAt >= recent || queued.value.includes(track.uri),
    )
  }

  async function readOnce(): Promise<Outcome<Playback | undefined>> {
    const answer = await api.readPlayback()
    if (!answer.ok) return answer
    playback = answer.value
    readAt = wallNow()
    if (!playback) return answer
    const isNew = hasBegun(playback)
    last = { playback, request: isNew ? takeRequest(playback.track) : last?.request }
    if (isNew && waiting.length > 0) await dropMissing()
    return answer
  }

  return {
    /** In turn: an older answer that came later would look like a change of track. */
    read: () => inTurn(readOnce),
    /** `request` is the one that brought the track about. */
    current: () => ({ playback, readAt, request: playback && last?.request }),
    waiting: (): readonly SongRequest[] => waiting,
    add(request: Omit<SongRequest, 'requestedAt'>): void {
      waiting.push({ ...request, requestedAt: monotonicNow() })
    },
    clear(): void {
      playback = undefined
      last = undefined
      waiting = []
      readAt = wallNow()
    },
  }
}
