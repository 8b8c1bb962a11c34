import { createHash } from 'node:crypto'
import { readFileSync, statSync } from 'node:fs'
import { isAbsolute, join } from 'node:path'
import { isRecord } from '#contracts/readers.ts'
import { atomicWrite } from '#core/files/atomic-write.ts'
import { tolerate } from '#core/tolerate.ts'

const FILE_NAME = 'tiktok-transport.json'
const VERSION = 1
const MAX_ENTRIES = 8
const MAX_BYTES = 4096
const DEFAULT_TTL_MS = 14 * 24 * 60 * 60_000
const CLOCK_SLACK_MS = 60_000

/** From the hash of an account to the time at which it was remembered. */
type Entries = Map<string, number>

/** The open id itself is never written. */
function keyFor(openId: unknown): string | null {
  const text = typeof openId === 'string' || Number.isFinite(openId) ? String(openId).trim() : ''
  return text ? createHash('sha256').update(text).digest('hex').slice(0, 16) : null
}

/** A file that can't be used costs one failed direct connect, so it simply counts as empty. */
function readEntries(path: string): Entries {
  const entries: Entries = new Map()
  try {
    if (statSync(path).size > MAX_BYTES) return entries
    const stored: unknown = JSON.parse(readFileSync(path, 'utf8'))
    if (!isRecord(stored) || stored.version !== VERSION || !isRecord(stored.entries)) return entries
    for (const [key, entry] of Object.entries(stored.entries).slice(0, 2 * MAX_ENTRIES)) {
      if (!/^[0-9a-f]{16}$/.test(key) || !isRecord(entry)) continue
      if (entry.transport === 'managed' && Number.isFinite(entry.at)) entries.set(key, Number(entry.at))
    }
    return entries
  } catch {
    return entries
  }
}

interface TransportMemoryOptions {
  /** Without an absolute path the memory lasts as long as the process. */
  root: string | undefined
  wallNow(): number
  ttlMs?: number
}

/** Which accounts needed the relay, so that the next start doesn't fail on the direct connection first. */
export function createTransportMemory({ root, wallNow, ttlMs = DEFAULT_TTL_MS }: TransportMemoryOptions) {
  const path = root && isAbsolute(root) ? join(root, FILE_NAME) : null
  let loaded: Entries | undefined

  function write(entries: Entries): void {
    if (!path) return
    const members = [...entries].map(([key, at]) => [key, { transport: 'managed', at }])
    const text = JSON.stringify({ version: VERSION, entries: Object.fromEntries(members) })
    tolerate('writing the transport memory', () => atomicWrite(path, text))
  }

  /** Answers whether anything was dropped. */
  function prune(entries: Entries): boolean {
    const sizeBefore = entries.size
    for (const [key, at] of entries) {
      if (at < wallNow() - ttlMs || at > wallNow() + CLOCK_SLACK_MS) entries.delete(key)
    }
    const oldestFirst = [...entries].sort(([, a], [, b]) => a - b)
    for (const [key] of oldestFirst.slice(0, -MAX_ENTRIES)) entries.delete(key)
    return entries.size < sizeBefore
  }

  function currentEntries(): Entries {
    loaded ??= path ? readEntries(path) : new Map()
    if (prune(loaded)) write(loaded)
    return loaded
  }

  return {
    prefersRelay(openId: unknown): boolean {
      const key = keyFor(openId)
      return key !== null && currentEntries().has(key)
    },

    /** An account keeps its first time, so that the direct connection gets a new chance when that has run out. */
    rememberRelay(openId: unknown): boolean {
      const key = keyFor(openId)
      if (!key || currentEntries().has(key)) return false
      const entries = currentEntries().set(key, wallNow())
      prune(entries)
      write(entries)
      return true
    },

    forget(openId: unknown): boolean {
      const key = keyFor(openId)
      if (!key || !currentEntries().delete(key)) return false
      write(currentEntries())
      return true
    },
  }
}

export type TransportMemory = ReturnType<typeof createTransportMemory>
