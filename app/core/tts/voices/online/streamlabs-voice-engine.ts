import { isRecord } from '#contracts/readers.ts'
import { readText } from '../../../read-up-to.ts'
import {
  createCatalogue,
  createServiceGuard,
  type OnlineDeps,
  type Outcome,
  readMp3,
  type TtsEngine,
} from './online-service.ts'
import { STREAMLABS_VOICES } from './streamlabs-voices.ts'

const SITE = 'https://streamlabs.com'
const AUDIO_HOST_SUFFIX = '.streamlabs.com'
const MAX_TEXT_LENGTH = 300
/** Between the starts of two requests: the service refuses whoever asks more often. */
const MIN_GAP_MS = 5000
const MAX_SLOT_WAIT_MS = 12_000
const MAX_REDIRECTS = 3
const SERVICE = { name: 'streamlabs', requestTimeoutMs: 6000, hardTimeoutMs: 8000 } as const

/** The link comes from outside, so it may lead nowhere but to the service's own hosts. */
function safeAudioUrl(link: unknown, base?: string): string | null {
  const url = typeof link === 'string' ? URL.parse(link, base) : null
  return url?.protocol === 'https:' && url.hostname.endsWith(AUDIO_HOST_SUFFIX) ? url.href : null
}

function readAudioLink(body: string): string | null {
  try {
    const reply: unknown = JSON.parse(body)
    return isRecord(reply) && reply.success === true ? safeAudioUrl(reply.speak_url) : null
  } catch {
    return null
  }
}

export function createStreamlabsEngine(deps: OnlineDeps): TtsEngine {
  const { fetch, events, monotonicNow, setTimeout } = deps
  const catalogue = createCatalogue(STREAMLABS_VOICES)
  const guard = createServiceGuard(SERVICE, deps)
  let nextSlotAt = 0

  async function attempt(voice: string, text: string, signal: AbortSignal): Promise<Outcome> {
    const reply = await fetch(`${SITE}/polly/speak`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded', Referer: SITE },
      body: new URLSearchParams({ voice, text }).toString(),
      signal,
    })
    if (!reply.ok) return { reason: reply.status === 429 ? 'rate-limited' : 'http', status: reply.status }

    // Redirects are followed by hand, so that a foreign address is refused before it is asked.
    let link = readAudioLink(await readText(reply))
    for (let redirects = 0; link && redirects <= MAX_REDIRECTS; redirects++) {
      const response = await fetch(link, { signal, redirect: 'manual' })
      const location = response.headers.get('location')
      if (!location || response.status < 300 || response.status > 399) return readMp3(response)
      link = safeAudioUrl(location, link)
    }
    return { reason: 'non-audio' }
  }

  async function synthesize(text: string, voiceId: string): Promise<Buffer | null> {
    const voice = catalogue.resolveVoice(voiceId)
    const words = text.trim().slice(0, MAX_TEXT_LENGTH)
    if (!voice || !words || guard.isResting()) return null

    // Taken before anything is awaited, so that calls get their turns in order.
    const waitMs = Math.max(0, nextSlotAt - monotonicNow())
    if (waitMs > MAX_SLOT_WAIT_MS) {
      events.record('synth_fail', { engine: SERVICE.name, reason: 'busy' })
      return null
    }
    nextSlotAt = monotonicNow() + waitMs + MIN_GAP_MS
    if (waitMs > 0) await new Promise<void>(resolve => setTimeout(resolve, waitMs))

    return guard.isResting() ? null : guard.run(signal => attempt(voice.apiVoice, words, signal))
  }

  return { name: SERVICE.name, ...catalogue, synthesize }
}
