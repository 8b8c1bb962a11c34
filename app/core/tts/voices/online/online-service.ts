import type { OnlineEngineName, TtsVoice } from '#contracts/features/tts-voices.ts'
import type { Clock } from '../../../clock.ts'
import type { TtsEventLog } from '../../../diagnostics/tts-events.ts'
import { readUpTo } from '../../../read-up-to.ts'
import { type EngineLanguage, languagesOf, lookupKey, voicesOf } from '../catalogue.ts'
import { looksLikeMp3 } from './mp3.ts'

const FAILURES_BEFORE_REST = 3
const REST_MS = 60_000
const RATE_LIMIT_REST_MS = 120_000

/** What an online engine offers the router. */
export interface TtsEngine {
  name: OnlineEngineName
  getLanguages(): EngineLanguage[]
  getVoices(language?: unknown): TtsVoice[]
  resolveVoice(voiceId: unknown): TtsVoice | null
  /** Why none of its voices can speak now, for the streamer to read. */
  findProblem?(): string | undefined
  /** MP3, or null when it can give none now. Never rejects, and keeps its own time limits. */
  synthesize(text: string, voiceId: string): Promise<Buffer | null>
}

export interface OnlineDeps extends Clock {
  fetch: typeof fetch
  events: Pick<TtsEventLog, 'record'>
}

export interface Failure {
  reason: 'http' | 'rate-limited' | 'non-audio' | 'empty' | 'timeout' | 'error'
  status?: number
}

export type Outcome = Buffer | Failure

interface Service {
  name: OnlineEngineName
  requestTimeoutMs: number
  /** For a network stack that doesn't heed the abort. */
  hardTimeoutMs: number
  /** Ends the log line that announces a rest. */
  restNote?: string
}

export function createCatalogue<Voice extends TtsVoice>(voices: Voice[]) {
  return {
    getLanguages: () => languagesOf(voices),
    getVoices: (language?: unknown) => voicesOf(voices, language),
    resolveVoice(voiceId: unknown): Voice | null {
      const key = lookupKey(voiceId)
      return voices.find(voice => voice.id === key) ?? null
    },
  }
}

/** A line of chat is a few seconds, and some ten kilobytes. */
const MAX_CLIP_BYTES = 8 * 1024 * 1024

export async function readMp3(response: Response): Promise<Outcome> {
  if (!response.ok) return { reason: 'http', status: response.status }
  if (!response.headers.get('content-type')?.toLowerCase().startsWith('audio/'))
    return { reason: 'non-audio' }
  const bytes = await readUpTo(response, MAX_CLIP_BYTES)
  if (!bytes) return { reason: 'non-audio' }
  if (bytes.length === 0) return { reason: 'empty' }
  return looksLikeMp3(bytes) ? bytes : { reason: 'non-audio' }
}

/** Gives a service little time, and leaves it alone for a while when it keeps failing: chat is waiting to be read. */
export function createServiceGuard(
  service: Service,
  { events, monotonicNow, setTimeout, clearTimeout }: OnlineDeps,
) {
  const { name, requestTimeoutMs, hardTimeoutMs, restNote = '' } = service
  let consecutiveFailures = 0
  let restingUntil = 0

  function rest(ms: number): void {
    consecutiveFailures = 0
    restingUntil = monotonicNow() + ms
    console.warn(`[tts] ${name} resting for ${ms / 1000}s${restNote}`)
    events.record(`${name}_rest`, { engine: name })
  }

  function recordFailure({ reason, status }: Failure, ms: number): void {
    console.warn(`[tts] ${name} failed reason=${reason}${status ? ` status=${status}` : ''} ms=${ms}`)
    events.record('synth_fail', { engine: name, reason, status, ms })
    if (reason === 'rate-limited') rest(RATE_LIMIT_REST_MS)
    else if (++consecutiveFailures >= FAILURES_BEFORE_REST) rest(REST_MS)
  }

  async function run(attempt: (signal: AbortSignal) => Promise<Outcome>): Promise<Buffer | null> {
    const startedAt = monotonicNow()
    const request = new AbortController()
    const hardLimit = Promise.withResolvers<Outcome>()
    const timers = [
      setTimeout(() => request.abort(), requestTimeoutMs),
      setTimeout(() => hardLimit.resolve({ reason: 'timeout' }), hardTimeoutMs),
    ]
    // The error's own text is not logged: it may quote the address, and with it the key and a viewer's words.
    const outcome = await Promise.race([attempt(request.signal), hardLimit.promise]).catch(
      (): Failure => ({ reason: request.signal.aborted ? 'timeout' : 'error' }),
    )
    for (const timer of timers) clearTimeout(timer)
    // A reply whose body nobody read would hold its connection.
    request.abort()

    if ('reason' in outcome) {
      recordFailure(outcome, monotonicNow() - startedAt)
      return null
    }
    consecutiveFailures = 0
    return outcome
  }

  return { run, isResting: () => monotonicNow() < restingUntil }
}
