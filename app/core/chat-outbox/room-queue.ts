import type { Clock } from '../clock.ts'
import { errorSummary } from './scopes.ts'

/** Longer than a sender may take to load a page and type into it. After that the line counts as failed. */
export const SEND_TIMEOUT_MS = 45_000

export interface Sender {
  /** Asked when a line is offered, and again when its turn has come. */
  canSend?(): boolean
  /** An answer with the status "submitted" says that the line left, but may not show. */
  send(text: string): Promise<unknown>
  /** Takes the line back while it waits: it is old news, and would hold up the others. */
  signal?: AbortSignal
}

export type Line = Sender & { text: string } & (
    | { kind: 'viewer-reply' }
    | { kind: 'system-message'; cooldownMs: number }
  )

export function log(level: 'log' | 'warn' | 'error', platform: string, message: string): void {
  console[level](`[CHAT OUTBOX] ${platform} ${message}`)
}

export function checkReady(platform: string, sender: Sender): boolean {
  let isReady = false
  try {
    isReady = sender.canSend?.() ?? true
  } catch {
    // A sender that can't tell is not ready, and is logged as that.
  }
  if (!isReady) log('warn', platform, 'send skipped; sender not ready')
  return isReady
}

export type RoomQueue = ReturnType<typeof createRoomQueue>

/** The lines that wait for one room. It is idle, waits on one timer, or has one send in flight. */
export function createRoomQueue(platform: string, { monotonicNow, setTimeout, clearTimeout }: Clock) {
  let lines: Line[] = []
  let lastSentAt: number | null = null
  let lastSystemSentAt: number | null = null
  let sending = false
  let timer: NodeJS.Timeout | undefined

  function waiting(): Line[] {
    lines = lines.filter(line => !line.signal?.aborted)
    return lines
  }

  /** Only the oldest line can hold others up, and a reply passes it while it cools. */
  function nextDispatch(): { line: Line; waitMs: number } | undefined {
    const [oldest] = waiting()
    if (!oldest) return undefined
    const isPaced = oldest.kind === 'system-message' && lastSystemSentAt !== null
    const waitMs = isPaced ? Math.max(0, (lastSystemSentAt ?? 0) + oldest.cooldownMs - monotonicNow()) : 0
    const reply = waitMs > 0 && lines.find(line => line.kind === 'viewer-reply')
    return reply ? { line: reply, waitMs: 0 } : { line: oldest, waitMs }
  }

  function cancelTimer(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function schedule(): void {
    if (sending || timer) return
    const next = nextDispatch()
    if (next) timer = setTimeout(drain, Math.ceil(next.waitMs)).unref()
  }

  async function drain(): Promise<void> {
    timer = undefined
    const next = nextDispatch()
    if (next?.waitMs === 0) {
      lines = lines.filter(line => line !== next.line)
      if (checkReady(platform, next.line)) await deliver(next.line)
    }
    schedule()
  }

  async function deliver({ kind, text, send }: Line): Promise<void> {
    sending = true
    const overdue = Promise.withResolvers<never>()
    const giveUp = () => overdue.reject(Object.assign(new Error('No answer'), { code: 'CHAT_SEND_TIMEOUT' }))
    const deadline = setTimeout(giveUp, SEND_TIMEOUT_MS).unref()
    try {
      const { status } = Object(await Promise.race([send(text), overdue.promise]))
      const outcome = status === 'submitted' ? 'submitted message; visibility unconfirmed' : 'sent message'
      log('log', platform, `${outcome} (${text.length} chars)`)
    } catch (error) {
      log('error', platform, `send failed: ${errorSummary(error)}`)
    }
    clearTimeout(deadline)
    lastSentAt = monotonicNow()
    // A line that failed may have reached the room all the same.
    if (kind === 'system-message') lastSystemSentAt = lastSentAt
    sending = false
  }

  return {
    length: () => waiting().length,

    add(line: Line): void {
      lines.push(line)
      if (line.kind === 'viewer-reply') cancelTimer()
      schedule()
    },

    clear(): void {
      lines = []
      cancelTimer()
    },

    getState: () => ({
      queueLength: waiting().length,
      sending,
      lastSentAt,
      lastSystemSentAt,
      timerPending: timer !== undefined,
    }),
  }
}
