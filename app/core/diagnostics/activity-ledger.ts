import { randomUUID } from 'node:crypto'
import type { JsonRecord } from '#contracts/readers.ts'
import {
  contentOf,
  dayOf,
  normalizeSegment,
  readContent,
  type Segment,
  storedCount,
} from './activity-segment.ts'
import { createTally } from './activity-tally.ts'
import type { HistoryInput, RunOptions } from './connection-history.ts'
import { createDiagnosticsFile } from './diagnostics-file.ts'
import { field } from './error-fields.ts'
import { DAY_MS, listOf } from './guards.ts'
import type { HistoryEvent } from './history-record.ts'

const MAX_SEGMENTS = 64
const MAX_LOADED_SEGMENTS = 256
const MAX_BYTES = 256 * 1024
const SETTING_LASTS_MS = 30_000

interface Options extends RunOptions {
  runId?: string
  isEnabled?(): boolean
}

const isUnsent = ({ revision, sentRevision }: Segment) => revision > sentRevision

/** A summary of the connection for each run and UTC day, kept for a week. Nothing sends it anywhere. */
export function createLedger(options: Options = {}) {
  const {
    wallNow = Date.now,
    monotonicNow = () => performance.now(),
    timer = true,
    runId = randomUUID(),
  } = options
  const { appVersion, connectorVersion, isEnabled } = options
  const loss = {
    storageFailures: 0,
    expired: 0,
    droppedCapacity: 0,
    droppedOversized: 0,
    corrupt: 0,
    invalid: 0,
    clockGaps: 0,
  }
  let segments: Segment[] = []
  let enabled = true
  let settingReadAt = Number.NEGATIVE_INFINITY

  const isOwn = (segment: Segment) => segment.runId === runId
  const tally = createTally({
    wallNow,
    monotonicNow,
    emptySegment: day => readContent(runId, day, { appVersion, connectorVersion }),
    onClockGap: () => loss.clockGaps++,
  })
  const file = createDiagnosticsFile({
    name: 'tiktok-activity-outbox.json',
    maxBytes: MAX_BYTES,
    listKey: 'segments',
    restore,
    save,
    onFailure(cause) {
      loss.storageFailures++
      if (cause === 'corrupt') loss.corrupt++
    },
  })

  function restore(stored: JsonRecord): void {
    const tomorrow = dayOf(wallNow() + DAY_MS)
    const all = listOf(stored.segments)
    const restored = all
      .slice(0, MAX_LOADED_SEGMENTS)
      .flatMap(segment => normalizeSegment(segment) ?? [])
      .filter(segment => !isOwn(segment) && segment.day <= tomorrow)
    segments = [...restored, ...segments]
    loss.invalid += all.length - restored.length
    for (const name of Object.keys(loss) as (keyof typeof loss)[]) {
      loss[name] += storedCount(field(stored.loss, name))
    }
  }

  function readSetting(): void {
    if (monotonicNow() - settingReadAt < SETTING_LASTS_MS) return
    settingReadAt = monotonicNow()
    try {
      enabled = isEnabled?.() !== false
    } catch {
      enabled = true
    }
  }

  function merge(): void {
    for (const content of tally.segments().map(contentOf)) {
      const stored = segments.find(segment => isOwn(segment) && segment.day === content.day)
      if (!stored) segments.push({ ...content, revision: 1, sentRevision: 0 })
      else if (JSON.stringify(contentOf(stored)) !== JSON.stringify(content)) {
        Object.assign(stored, content, { revision: stored.revision + 1 })
      }
    }
  }

  function prune(): void {
    const firstDay = dayOf(wallNow() - 7 * DAY_MS)
    const recent = segments.filter(({ day }) => day >= firstDay)
    loss.expired += segments.length - recent.length
    const wanted = recent
      .filter(segment => isOwn(segment) || isUnsent(segment))
      .sort((a, b) => a.day.localeCompare(b.day) || Number(isOwn(a)) - Number(isOwn(b)))
    segments = wanted.slice(-MAX_SEGMENTS)
    loss.droppedCapacity += wanted.length - segments.length
    tally.forgetBefore(dayOf(wallNow() - DAY_MS))
  }

  /** Sheds the oldest segments of other runs until it fits, never this run's. */
  function fileText(): string {
    const text = JSON.stringify({ schemaVersion: 1, runId, checkpointAt: wallNow(), segments, loss })
    const oldest = segments.findIndex(segment => !isOwn(segment))
    if (Buffer.byteLength(text) <= MAX_BYTES || oldest < 0) return text
    segments.splice(oldest, 1)
    loss.droppedOversized++
    return fileText()
  }

  function save(): Promise<void> {
    readSetting()
    if (!enabled) {
      tally.clear()
      segments = []
      return file.remove()
    }
    tally.advance()
    merge()
    prune()
    return file.write(fileText())
  }

  function record(event: HistoryEvent, { code }: HistoryInput = {}): void {
    if (!enabled) return
    try {
      tally.record(event, code)
      if (timer) file.keepFlushing()
    } catch {
      loss.storageFailures++
    }
  }

  async function acknowledge(run: string, day: string, revision: number): Promise<boolean> {
    const segment = segments.find(segment => segment.runId === run && segment.day === day)
    if (!segment || !Number.isInteger(revision)) return false
    if (revision <= segment.sentRevision || revision > segment.revision) return false
    segment.sentRevision = revision
    await file.flush()
    return true
  }

  const pending = () =>
    segments.filter(isUnsent).map(segment => ({ ...contentOf(segment), revision: segment.revision }))

  return {
    record,
    pending,
    acknowledge,
    configure: file.configure,
    ready: file.ready,
    flush: file.flush,
    close: file.close,
    status: () => ({
      runId,
      enabled,
      persistence: file.persistence(),
      pending: pending().length,
      segments: segments.length,
      ...loss,
    }),
  }
}
