import type { Track } from './web-api.ts'

/** Spotify shows no more of its queue, and fills that up from the playlist behind it. */
const SHOWN = 20
/** It may take a moment to show what was added. */
const QUEUE_LAG_MS = 15_000
/** A request that we have never seen there, behind a long queue, may have been deleted meanwhile. */
const MAX_UNSEEN_MS = 4 * 3_600_000

export interface SongRequest {
  track: Track
  /** Platform and id. */
  requester: string
  requestedBy: string
  requestedAt: number
}

/** A song in Spotify's queue, and the request that it is there for. */
interface Place {
  uri: string
  request?: SongRequest
}

const NOWHERE: Place = { uri: '' }

export interface QueuePlaces {
  /** What Spotify shows, in its order. */
  shown: Place[]
  /** Requests that stand further behind, or aren't shown yet. */
  unseen: SongRequest[]
}

export const NO_PLACES: QueuePlaces = { shown: [], unseen: [] }

/** The songs that stayed, as old index → new index: the most that kept their order, the first of equal ones. */
function findStayed(before: Place[], now: Place[]): Map<number, number> {
  const isSame = (i: number, j: number) => before[i]!.uri === now[j]!.uri
  /** From each pair of indices on. Both lists are short, so the plain way will do. */
  const most = Array.from({ length: before.length + 1 }, () => Array<number>(now.length + 1).fill(0))
  for (let i = before.length - 1; i >= 0; i--) {
    for (let j = now.length - 1; j >= 0; j--)
      most[i]![j] = isSame(i, j) ? most[i + 1]![j + 1]! + 1 : Math.max(most[i + 1]![j]!, most[i]![j + 1]!)
  }
  const stayed = new Map<number, number>()
  for (let i = 0, j = 0; i < before.length && j < now.length; ) {
    if (isSame(i, j)) stayed.set(i++, j++)
    else if (most[i + 1]![j]! > most[i]![j + 1]!) i++
    else j++
  }
  return stayed
}

/**
 * Spotify doesn't say which songs of its queue are requests, and the streamer may have queued the same ones. So each
 * request keeps its place from one look at the queue to the next. The song that plays may have come from there: its
 * place holds the request that we knew of, and no URI if it has been playing all the while.
 */
export function followQueue(
  { shown: before, unseen }: QueuePlaces,
  playing: Place,
  queue: string[],
  now: number,
): QueuePlaces & { playing?: SongRequest } {
  const places = [playing, ...queue.map((uri): Place => ({ uri }))]
  let stayed = findStayed(before, [NOWHERE, ...places.slice(1)])
  // The streamer may also have chosen a song that goes on waiting.
  const withPlaying = findStayed(before, places)
  if (withPlaying.size > stayed.size) stayed = withPlaying
  for (const [from, to] of stayed) places[to]!.request = before[from]!.request

  const taken = new Set(stayed.values())
  const isRecent = ({ requestedAt }: SongRequest) => now - requestedAt < QUEUE_LAG_MS
  function settle(request: SongRequest, from: number, to: number): boolean {
    const index = places.findIndex(
      ({ uri }, index) => index >= from && index < to && uri === request.track.uri && !taken.has(index),
    )
    if (index < 0) return false
    taken.add(index)
    places[index]!.request = request
    return true
  }

  const lastStayed = [...stayed].reduce((last, pair) => (pair[1] > last[1] ? pair : last), [-1, -1])
  /** Behind it stands what has only now come into sight. */
  const end = before.length < SHOWN ? places.length : lastStayed[1]
  const isFull = queue.length >= SHOWN
  const outOfSight = before.flatMap(({ request }, index) => {
    if (!request || stayed.has(index) || settle(request, 0, end)) return []
    // The streamer has put songs before it. Otherwise it is deleted or over.
    return isFull && lastStayed[1] === places.length - 1 && index > lastStayed[0] ? [request] : []
  })

  const isCleared = before.length > 0 && stayed.size === 0
  const mayBeBehind = before.length >= SHOWN && !isCleared
  /** When the latest request was made that has come into the midst of what is shown. */
  let passedAt = now - MAX_UNSEEN_MS
  const unsettled = unseen.filter(request => {
    // From far behind it gets to play only past all the others.
    const from = mayBeBehind && !isRecent(request) ? 1 : 0
    if (!settle(request, from, places.length)) return true
    if (isRecent(request) && places.findIndex(place => place.request === request) < end)
      passedAt = request.requestedAt
    return false
  })
  // It went behind all earlier ones, so none of them can be further behind.
  const stillUnseen = unsettled.filter(
    request => request.requestedAt >= passedAt && (isRecent(request) || (isFull && !isCleared)),
  )
  const [first, ...shown] = places
  return { playing: first!.request, shown, unseen: [...outOfSight, ...stillUnseen] }
}

/** For when Spotify shows no queue though a song plays: the next request for that song is over. */
export function followSong(
  { shown, unseen }: QueuePlaces,
  playing: Place,
): QueuePlaces & { playing?: SongRequest } {
  const places = [...shown, ...unseen.map((request): Place => ({ uri: request.track.uri, request }))]
  const begun = places.find(({ uri }) => uri === playing.uri) ?? playing
  return {
    playing: begun.request,
    shown: shown.filter(place => place !== begun),
    unseen: unseen.filter(request => request !== begun.request),
  }
}
