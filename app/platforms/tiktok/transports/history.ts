import { isRecord, readNumber } from '../../../contracts/settings/values.ts'

/** A message created more than this before the connection opened is a replay. */
export const HISTORY_GRACE_MS = 5000

/** As milliseconds it would be a time in 2001. */
const SECONDS_BELOW = 1e12

/** Beside the records, because the Event API sends every field of theirs. */
const marked = new WeakSet<object>()

export function markHistoryEvent(record: object): void {
  marked.add(record)
}

export function isHistoryEvent(record: object): boolean {
  return marked.has(record)
}

export function flatCreateTimeMs(record: unknown): number | null {
  const time = isRecord(record) ? (readNumber(record.createTime) ?? 0) : 0
  if (time <= 0) return null
  return time < SECONDS_BELOW ? time * 1000 : time
}
