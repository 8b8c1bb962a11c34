import type { SoundAlertKind } from '#contracts/settings/sound-alert-trigger.ts'

const LOG_LIMIT = 200

/** Why something did not play, and what that counts as. */
const DECISIONS = {
  cooldown_global: 'skipped',
  cooldown_viewer: 'skipped',
  combo_cap: 'skipped',
  queue_full: 'dropped',
  unavailable: 'dropped',
  no_match: 'blocked',
} as const

export type Reason = keyof typeof DECISIONS

export interface LogSubject {
  ruleId: string | null
  kind: SoundAlertKind
  who: string
  label: string
  sound: string
}

export interface SoundAlertLogEntry extends LogSubject {
  id: number
  ts: number
  decision: 'played' | (typeof DECISIONS)[Reason]
  reason: Reason | ''
  count: number
}

/** What played and what did not, oldest first. */
export function createActivityLog(onLogChange: (entries: readonly SoundAlertLogEntry[]) => void) {
  let entries: readonly SoundAlertLogEntry[] = []
  let sequence = 0

  function replace(next: readonly SoundAlertLogEntry[]): void {
    entries = next.slice(-LOG_LIMIT)
    onLogChange(entries)
  }

  function record(subject: LogSubject, reason: Reason | '', count: number): number {
    const id = ++sequence
    const decision = reason ? DECISIONS[reason] : 'played'
    const label = subject.label.slice(0, 60)
    replace([...entries, { id, ts: Date.now(), ...subject, label, decision, reason, count }])
    return id
  }

  return {
    played: (subject: LogSubject, count: number) => record(subject, '', count),
    missed: (subject: LogSubject, reason: Reason) => record(subject, reason, 1),
    /** A play counts from the moment it is queued. One that then fails must not stand as played. */
    takeBackPlay(id: number): void {
      const lessened = entries.map(entry => (entry.id === id ? { ...entry, count: entry.count - 1 } : entry))
      replace(lessened.filter(entry => entry.count > 0))
    },
    clearLog: () => replace([]),
  }
}

export type ActivityLog = ReturnType<typeof createActivityLog>
