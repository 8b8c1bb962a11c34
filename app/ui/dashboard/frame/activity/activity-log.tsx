import './activity-log.css'
import { signal } from '@preact/signals'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { usePanel } from '../shown.ts'

export type LogType = '' | 'battle' | 'connect' | 'disconnect'

interface LogEntry {
  id: number
  time: string
  message: string
  type: LogType
}

const MAX_ENTRIES = 80

const entries = signal<LogEntry[]>([])
let lastId = 0

/** One line for each notable event of the stream. */
export function addLog(message: string, type: LogType = ''): void {
  lastId += 1
  const time = new Date().toLocaleTimeString('en-GB')
  entries.value = [...entries.peek(), { id: lastId, time, message, type }].slice(-MAX_ENTRIES)
}

export function clearLog(): void {
  entries.value = []
}

/** Shows the newest line at every visit, too: out of sight, a list can't scroll. */
export function ActivityLog() {
  const { visits } = usePanel()
  const lines = entries.value
  const list = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = list.current.scrollHeight
  }, [lines, visits])
  return (
    <div class="log" ref={list} role="log" aria-label="Live Activity">
      {lines.length === 0 && <p class="log-empty">Waiting for activity…</p>}
      {lines.map(line => (
        <div class={`log-line ${line.type}`} key={line.id}>
          <time>{line.time}</time>
          <span>{line.message}</span>
        </div>
      ))}
    </div>
  )
}
