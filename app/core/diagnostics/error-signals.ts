import { causesOf, field } from './error-fields.ts'
import { DAY_MS } from './guards.ts'

/** The bounded view of one value of an error chain. */
export interface ErrorSignal {
  name: string
  message: string
  code: string
  status: string
  retryAfterMs: number | null
}

const MAX_SIGNALS = 8

function boundedText(value: unknown): string {
  if (typeof value !== 'string' && typeof value !== 'number') return ''
  return String(value).replace(/\s+/g, ' ').trim().slice(0, 500)
}

/** Most of the client's error types keep the generic name, so that of the type has to stand in. */
function nameOf(error: object): string {
  const own = boundedText(field(error, 'name'))
  const isGeneric = ['', 'Error', 'Object'].includes(own)
  const name = (isGeneric && boundedText(field(error, 'constructor', 'name'))) || own
  return /^[A-Za-z][\w.-]{0,79}$/.test(name) ? name : ''
}

function retryAfterOf(error: object): number | null {
  const value = field(error, 'retryAfter')
  const ms = typeof value === 'string' && /^\d+(\.\d+)?$/.test(value.trim()) ? Number(value) : value
  if (typeof ms !== 'number' || !Number.isFinite(ms) || ms < 0) return null
  return Math.min(Math.floor(ms), DAY_MS)
}

function signalOf(error: object): ErrorSignal {
  const text = (key: string) => boundedText(field(error, key))
  return {
    name: nameOf(error),
    message: text('message'),
    code: text('code') || text('reason'),
    status: text('status') || text('statusCode'),
    retryAfterMs: retryAfterOf(error),
  }
}

/** Breadth first, so that the limit cuts off the most remote causes. */
export function collectSignals(error: unknown): ErrorSignal[] {
  const signals: ErrorSignal[] = []
  const visited = new Set<object>()
  const queue = [error]
  while (queue.length > 0 && signals.length < MAX_SIGNALS) {
    const value = queue.shift()
    if (typeof value !== 'object' || value === null) {
      const message = boundedText(value)
      if (message) signals.push({ name: '', message, code: '', status: '', retryAfterMs: null })
    } else if (!visited.has(value)) {
      visited.add(value)
      signals.push(signalOf(value))
      queue.push(...causesOf(value))
    }
  }
  return signals
}
