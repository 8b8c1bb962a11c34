/*
 * Keeps a bounded log of connection events together with running metrics, and carries both across
 * restarts through a file. `record` is the way in: `append` updates the metrics and state, adds a
 * normalized record and prunes, and then the observers are told. `restore` puts stored data in
 * front of what this run has gathered, and `save` writes the same snapshot that callers get.
 */
import { randomUUID } from 'node:crypto'
import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { choice, type JsonRecord } from '#contracts/readers.ts'
import { tolerate } from '../tolerate.ts'
import { captureEvidence } from './connection-evidence.ts'
import { type ConnectionState, createMetrics, STATE_AFTER } from './connection-metrics.ts'
import { createDiagnosticsFile } from './diagnostics-file.ts'
import { DAY_MS, listOf, number, versionText } from './guards.ts'
import {
  type HistoryEvent,
  type HistoryRecord,
  type HistoryStage,
  isHistoryEvent,
  normalizePreviousRun,
  normalizeRecord,
  type PreviousRun,
  TRANSPORTS,
  type Transport,
} from './history-record.ts'

const MAX_RECORDS = 2000
const MAX_PREVIOUS_RUNS = 64
const MAX_AGE_MS = 7 * DAY_MS
/**
 * Tolerates a small step back of the wall clock, which would leave recent records dated slightly
 * in the future.
 */
const MAX_AHEAD_MS = 60_000

export interface RunOptions {
  wallNow?(): number
  monotonicNow?(): number
  /** False leaves flushing to the caller. */
  timer?: boolean
  appVersion?: string
  connectorVersion?: string
}

export interface HistoryInput {
  code?: DiagnosticCode | null
  stage?: HistoryStage
  delayMs?: number
  /** Only its evidence is kept. */
  error?: unknown
}

/**
 * Observers get the code and stage but not the error itself.
 */
type Observer = (event: HistoryEvent, input: Pick<HistoryInput, 'code' | 'stage'>) => void

export type ConnectionHistory = ReturnType<typeof createHistory>
export type HistorySnapshot = ReturnType<ConnectionHistory['snapshot']>

/** How the live connection has behaved over the last seven days. It observes: only the report reads it. */
export function createHistory(options: RunOptions = {}) {
  const { wallNow = Date.now, monotonicNow = () => performance.now(), timer = true } = options
  const versions = {
    appVersion: versionText(options.appVersion),
    connectorVersion: versionText(options.connectorVersion),
  }
  const run = randomUUID()
  const metrics = createMetrics(monotonicNow)
  const observers = new Set<Observer>()
  const counts = { dropped: 0, droppedSummaries: 0, storageFailures: 0, restoredRecords: 0 }
  let records: HistoryRecord[] = []
  let previousRuns: PreviousRun[] = []
  let restartGap = false
  let state: ConnectionState = 'unobserved'
  let transport: Transport = 'direct'
  let sequence = 0
  let attempt = 0
  // Until the first attempt, elapsed time is measured from the creation of the history.
  let attemptStartedAt = monotonicNow()

  const file = createDiagnosticsFile({
    name: 'tiktok-connection-history.json',
    maxBytes: 5 * 1024 * 1024,
    listKey: 'records',
    restore,
    save,
    onFailure: () => counts.storageFailures++,
  })

  // Applies the age limits first and then the count limits, keeping the newest at the end of each
  // list. Entries without a time go too. Each removal is added to the dropped counters, so the
  // loss stays visible in the snapshot.
  function prune(): void {
    const time = wallNow()
    const isRecent = ({ at }: { at: number | null }) =>
      at !== null && at >= time - MAX_AGE_MS && at <= time + MAX_AHEAD_MS
    const keptRecords = records.filter(isRecent).slice(-MAX_RECORDS)
    const keptRuns = previousRuns.filter(isRecent).slice(-MAX_PREVIOUS_RUNS)
    counts.dropped += records.length - keptRecords.length
    counts.droppedSummaries += previousRuns.length - keptRuns.length
    records = keptRecords
    previousRuns = keptRuns
  }

  /** A day of waiting would push the show out. Of the looks at a room that is offline, the first and the latest stay. */
  function forgetLook(): void {
    // Takes the positions of the last three retries, each of which closes one look. With retries
    // at 2, 5 and 8, the splice removes records 3 to 5, the whole middle look. Repeated at each
    // new retry, this leaves the first and the latest.
    const ends = records.flatMap(({ event }, index) => (event === 'retry' ? index : [])).slice(-3)
    const [first = 0, second = 0] = ends
    // Looks from an earlier run, or that ended for another reason, are left in place.
    const areLooks = ends.every(end => records[end]?.run === run && records[end].code === 'not_live')
    const wasConnected = records.slice(first).some(({ event }) => event === 'socket_open')
    if (ends.length === 3 && areLooks && !wasConnected) records.splice(first + 1, second - first)
  }

  function restore(stored: JsonRecord): void {
    const restored = listOf(stored.records)
      .slice(-MAX_RECORDS)
      .flatMap(record => normalizeRecord(record) ?? [])
    // Events may already have been recorded by now; they are newer, so they stay behind the
    // restored ones.
    records = [...restored, ...records]
    // The stored snapshot itself becomes the latest previous run, dated by its last checkpoint so
    // that `prune` can judge its age.
    const lastRun = { ...stored, at: stored.checkpointAt }
    previousRuns = [...listOf(stored.previousRuns).slice(-MAX_PREVIOUS_RUNS), lastRun].map(
      normalizePreviousRun,
    )
    restartGap = true
    counts.restoredRecords = restored.length
    // Adds to the stored total, so the count of dropped records goes on across restarts.
    counts.dropped += number(stored.dropped) ?? 0
    counts.droppedSummaries += number(stored.droppedSummaries) ?? 0
    prune()
  }

  async function save(): Promise<void> {
    if (file.persistence() === 'memory_only') return
    // `run` and `checkpointAt` are only in the file, not in the snapshot; `restore` needs the
    // latter to date this run.
    await file.write(JSON.stringify({ ...snapshot(), run, checkpointAt: wallNow() }))
  }

  // `error` is split off here so that it can't slip into the record with the rest of the input.
  function append(event: HistoryEvent, { error, ...input }: HistoryInput): void {
    if (timer) file.keepFlushing(metrics.tick)
    // The counter and start time change before the record is built, so an attempt's own record
    // carries the new number and an elapsed time near 0.
    if (event === 'attempt') {
      attempt++
      attemptStartedAt = monotonicNow()
      metrics.attempt()
    }
    const next = STATE_AFTER[event]
    if (next) {
      state = next
      metrics.transition(next)
    }
    // The caller's input is spread first, so the fields after it win over anything of the same
    // name.
    const record = normalizeRecord({
      ...input,
      ...versions,
      event,
      run,
      at: wallNow(),
      sequence: ++sequence,
      attempt,
      elapsedMs: Math.max(0, monotonicNow() - attemptStartedAt),
      transport,
      evidence: captureEvidence(error),
    })
    if (record) records.push(record)
    if (event === 'retry') forgetLook()
    prune()
  }

  function record(event: HistoryEvent, input: HistoryInput = {}): void {
    if (!isHistoryEvent(event)) return
    try {
      append(event, input)
    } catch {
      // A failure to record is only counted, and the observers below still hear of the event.
      counts.storageFailures++
    }
    for (const observe of observers) {
      tolerate('observing the connection', () => observe(event, { code: input.code, stage: input.stage }))
    }
  }

  function snapshot() {
    prune()
    return {
      schemaVersion: 1,
      ...versions,
      state,
      records: [...records],
      metrics: metrics.snapshot(),
      ...counts,
      restartGap,
      previousRuns: [...previousRuns],
      persistence: file.persistence(),
    }
  }

  return {
    record,
    snapshot,
    /** Counts one live event. */
    event: metrics.event,
    configure: file.configure,
    ready: file.ready,
    flush: file.flush,
    close: file.close,

    setTransport(next: Transport): void {
      // An unlisted value leaves the current transport in place.
      transport = choice(next, TRANSPORTS, transport)
    },

    subscribe(observer: Observer): () => void {
      observers.add(observer)
      return () => observers.delete(observer)
    },
  }
}
