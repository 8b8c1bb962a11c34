import { isRecord, readNumber } from '../../../contracts/settings/values.ts'

/** A message created more than this before the connection opened is a replay. */
export const HISTORY_GRACE_MS = 5000

/** As milliseconds it would be a time in 2001. */
const SECONDS_BELOW = 1e12

/** Outside these, a frame's time is in seconds or no time at all. */
const MIN_EPOCH_MS = 1.5e12
const MAX_EPOCH_MS = 4e12

/** Beside the records, because the Event API sends every field of theirs. */
const marked = new WeakSet<object>()

export function markHistoryEvent(record: object): void {
  marked.add(record)
}

export function isHistoryEvent(record: object): boolean {
  return marked.has(record)
}

/** When a frame says that it was sent, by its sender's clock. */
export function frameTimeMs(value: unknown): number | null {
  const time = readNumber(value) ?? 0
  return time > MIN_EPOCH_MS && time < MAX_EPOCH_MS ? time : null
}

export function flatCreateTimeMs(record: unknown): number | null {
  const time = isRecord(record) ? (readNumber(record.createTime) ?? 0) : 0
  if (time <= 0) return null
  return time < SECONDS_BELOW ? time * 1000 : time
}
