import { type Entry, entryOf, type RecordedPayload, type RecordedType } from './entries.ts'

const MAX_QUEUED = 10_000
/** The time is counted every second. A longer gap is a computer that slept, or a clock that was set. */
const LONGEST_STEP_MS = 30_000

export interface StreamIdentity {
  streamer: string
  room: string
  handle: string
}

/** What has happened in one stream since it was last written. */
export interface StreamChange {
  stream: StreamIdentity
  from: number
  until: number
  liveMs: number
  endedAt: number | null
  entries: Entry[]
}

interface RecorderDeps {
  wallNow(): number
  readHandle(): string
  onPause(): void
}

/** Knows which stream runs, and queues what happens in it. All in memory: an event costs one small object. */
export function createRecorder({ wallNow, readHandle, onPause }: RecorderDeps) {
  let stream: StreamIdentity | null = null
  /** Up to when the live time is counted. Null while we are not connected. */
  let countedUntil: number | null = null
  let pausedAt = 0
  let changes: StreamChange[] = []
  /** Those that are being written count too: they may come back. */
  let queued = 0
  let lostEvents = 0

  function changeOf(stream: StreamIdentity, from: number): StreamChange {
    const last = changes.at(-1)
    if (last?.stream === stream) return last
    const change = { stream, from, until: from, liveMs: 0, endedAt: null, entries: [] }
    changes.push(change)
    return change
  }

  function countTime(): void {
    if (!stream || countedUntil === null) return
    const change = changeOf(stream, countedUntil)
    change.until = wallNow()
    change.liveMs += Math.min(Math.max(change.until - countedUntil, 0), LONGEST_STEP_MS)
    countedUntil = change.until
  }

  function pause(): void {
    if (countedUntil === null) return
    countTime()
    pausedAt = countedUntil
    countedUntil = null
    onPause()
  }

  /** A paused stream ended when we last saw it: the next one, which closes it, may come days later. */
  function end(): void {
    if (!stream) return
    countTime()
    const endedAt = countedUntil ?? pausedAt
    changeOf(stream, endedAt).endedAt = endedAt
    stream = null
    countedUntil = null
    onPause()
  }

  function drop(isUnwanted: (entry: Entry) => boolean): void {
    for (const change of changes) {
      const kept = change.entries.filter(entry => !isUnwanted(entry))
      queued -= change.entries.length - kept.length
      change.entries = kept
    }
  }

  return {
    countTime,
    pause,
    end,
    lostEvents: () => lostEvents,

    state(): 'idle' | 'paused' | 'recording' {
      if (!stream) return 'idle'
      return countedUntil === null ? 'paused' : 'recording'
    },

    connection(streamer: string, room: string | null, isConnected: boolean): void {
      if (!isConnected || !streamer || !room) {
        pause()
        return
      }
      if (stream?.streamer !== streamer || stream.room !== room) {
        end()
        stream = { streamer, room, handle: readHandle() }
      }
      countedUntil ??= wallNow()
    },

    ingest<Type extends RecordedType>(type: Type, payload: RecordedPayload<Type>, streamer: string): void {
      if (stream?.streamer !== streamer || countedUntil === null) return
      const entry = entryOf(type, payload, wallNow())
      if (!entry) return
      if (queued >= MAX_QUEUED) {
        lostEvents += 1
        return
      }
      queued += 1
      changeOf(stream, countedUntil).entries.push(entry)
    },

    /** Hands all changes to `write`. If that fails they wait for the next time, before those that came meanwhile. */
    async handOver(write: (batch: StreamChange[]) => Promise<void>): Promise<void> {
      countTime()
      const batch = changes
      if (batch.length === 0) return
      changes = []
      try {
        await write(batch)
        for (const { entries } of batch) queued -= entries.length
      } catch (error) {
        changes = joinChanges([...batch, ...changes])
        throw error
      }
    },

    forgetViewer: (id: string) => drop(entry => entry.viewer?.id === id),

    /** A stream that runs begins again from now. */
    forgetAll(): void {
      drop(() => true)
      changes = []
      lostEvents = 0
      if (countedUntil === null) stream = null
      else countedUntil = wallNow()
    },
  }
}

/** Or a store that fails for hours would leave one change a second. */
function joinChanges(changes: StreamChange[]): StreamChange[] {
  const joined: StreamChange[] = []
  for (const change of changes) {
    const last = joined.at(-1)
    if (last?.stream !== change.stream) {
      joined.push(change)
      continue
    }
    last.until = change.until
    last.liveMs += change.liveMs
    last.endedAt = change.endedAt
    last.entries = last.entries.concat(change.entries)
  }
  return joined
}
