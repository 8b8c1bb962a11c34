import { choice, isRecord } from '#contracts/readers.ts'
import { createDiagnosticsFile } from './diagnostics-file.ts'
import { listOf } from './guards.ts'

const MAX_RECORDS = 300
const MAX_BYTES = 1024 * 1024
const LAST_DATE_MS = 8_640_000_000_000_000
const HOUR_MS = 3_600_000

const EVENTS = ['start', 'synth_ok', 'synth_fail', 'queue_reset', 'google_rest', 'streamlabs_rest'] as const
const ENGINES = ['kokoro', 'google', 'streamlabs'] as const
const REASONS = [
  'fallback',
  'unavailable',
  'error',
  'timeout',
  'disabled',
  'http',
  'non-audio',
  'empty',
  'queue-full',
  'rate-limited',
  'busy',
] as const

/** Words from fixed lists and numbers: never a text, a viewer or a voice. */
export interface TtsEventRecord {
  at: number
  event: (typeof EVENTS)[number]
  engine: (typeof ENGINES)[number] | null
  reason: (typeof REASONS)[number] | null
  ms: number | null
  status: number | null
}

export type TtsEventLog = ReturnType<typeof createTtsEvents>

function clampedOrNull(value: unknown, max: number): number | null {
  if (typeof value !== 'number' || !Number.isFinite(value)) return null
  return Math.min(max, Math.max(0, Math.round(value)))
}

function readRecord(value: unknown): TtsEventRecord | null {
  if (!isRecord(value)) return null
  const event = choice(value.event, EVENTS, null)
  if (!event) return null
  return {
    at: clampedOrNull(value.at, LAST_DATE_MS) ?? 0,
    event,
    engine: choice(value.engine, ENGINES, null),
    reason: choice(value.reason, REASONS, null),
    ms: clampedOrNull(value.ms, HOUR_MS),
    status: clampedOrNull(value.status, 599),
  }
}

/** The recent history of speech, for whoever has to find out why it was silent. In memory until `configure`. */
export function createTtsEvents({ wallNow = Date.now }: { wallNow?: () => number } = {}) {
  let records: TtsEventRecord[] = []
  let isDirty = false
  let storageFailures = 0

  const file = createDiagnosticsFile({
    name: 'tts-events.json',
    maxBytes: MAX_BYTES,
    listKey: 'records',
    restore(stored) {
      const earlier = listOf(stored.records).flatMap(entry => readRecord(entry) ?? [])
      records = [...earlier, ...records].slice(-MAX_RECORDS)
    },
    async save() {
      if (!isDirty) return
      isDirty = false
      await file.write(JSON.stringify({ schemaVersion: 1, records }))
    },
    onFailure(cause) {
      isDirty = true
      if (cause === 'storage') storageFailures++
    },
  })

  function record(
    event: TtsEventRecord['event'],
    fields: Partial<Omit<TtsEventRecord, 'at' | 'event'>> = {},
  ): void {
    const entry = readRecord({ ...fields, event, at: wallNow() })
    if (!entry) return
    records.push(entry)
    if (records.length > MAX_RECORDS) records.shift()
    isDirty = true
    file.keepFlushing()
  }

  return {
    record,
    configure: file.configure,
    flush: file.flush,
    close: file.close,
    snapshot: () => ({ schemaVersion: 1, records: structuredClone(records), storageFailures }),
  }
}
