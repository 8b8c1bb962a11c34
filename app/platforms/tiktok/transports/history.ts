import { isRecord, readNumber } from '#contracts/readers.ts'

/** A message created more than this before the connection opened is a replay. */
export const HISTORY_GRACE_MS = 5000

/** As milliseconds it would be a time in 2001. */
const SECONDS_BELOW = 1e12

/** Outside these, a frame's time is in seconds or no time at all. */
const MIN_EPOCH_MS = 1.5e12
const MAX_EPOCH_MS = 4e12

/** Beside the records, because the Event API sends every field of theirs. */
const marks = new WeakMap<object, 'history' | 'missed'>()

export function markHistoryEvent(record: object): void {
  marks.set(record, 'history')
}

export function isHistoryEvent(record: object): boolean {
  return marks.get(record) === 'history'
}

/** It happened while the line was down. However old, it counts like any other. */
export function markMissedEvent(record: object): void {
  marks.set(record, 'missed')
}

export function isMissedEvent(record: object): boolean {
  return marks.get(record) === 'missed'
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
