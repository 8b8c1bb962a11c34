import type { TtsLanguage, TtsVoice, VoiceEngineName } from '../../../contracts/features/tts-voices.ts'
import { lookupKey } from './catalogue.ts'
import { uiSpeedToKokoroSpeed } from './local/clip.ts'
import type { KokoroEngine } from './local/kokoro-engine.ts'
import * as localVoices from './local/local-voices.ts'
import type { TtsEngine } from './online/online-service.ts'

/** For all attempts of one clip together. */
const RETRY_WINDOW_MS = 10_000
const FALLBACK_ATTEMPTS = 2
const KOKORO_SPEED = uiSpeedToKokoroSpeed(40)

export interface SynthesisResult {
  buffer: Buffer
  mime: 'audio/mpeg' | 'audio/wav'
  /** The one that spoke. */
  voice: string
  engine: VoiceEngineName
  /** Another voice stood in for the one that was asked. */
  fallback: boolean
}

interface Deps {
  /** In the order of the voice lists. */
  online: TtsEngine[]
  local: Pick<KokoroEngine, 'synthesize'>
  now(): number
}

const kokoroSpeaks = (language: string): boolean => localVoices.normalizeLanguageCode(language) !== ''

/** Decides who speaks: the voice that was asked, else a local one of its language, else the default voice. */
export function createVoiceRouter({ online, local, now }: Deps) {
  const onlineEngineFor = (voiceId: string) => online.find(engine => engine.resolveVoice(voiceId))

  function getLanguages(): TtsLanguage[] {
    const listed = [localVoices, ...online].flatMap(engine => engine.getLanguages())
    return listed
      .filter(language => listed.find(({ code }) => code === language.code) === language)
      .map(language => ({ ...language, kokoro: kokoroSpeaks(language.code) }))
  }

  /** Empty for a language that no engine speaks. */
  function normalizeLanguageCode(language: unknown): string {
    const key = lookupKey(language)
    return getLanguages().some(({ code }) => code === key) ? key : ''
  }

  function getVoices(language?: unknown): TtsVoice[] {
    const known = normalizeLanguageCode(language)
    const ofLocal = known && !kokoroSpeaks(known) ? [] : localVoices.getVoices(language)
    const ofOnline = online
      .flatMap(engine => engine.getVoices(language))
      .map(voice => ({ ...voice, kokoroFallback: kokoroSpeaks(voice.language) }))
    return [...ofLocal, ...ofOnline]
  }

  async function synthesize(
    text: string,
    voiceId: string,
    { isCancelled }: { isCancelled?: () => boolean } = {},
  ): Promise<SynthesisResult | null> {
    const retryUntil = now() + RETRY_WINDOW_MS

    async function speakLocally(
      voice: string,
      fallback: boolean,
      maxAttempts?: number,
    ): Promise<SynthesisResult | null> {
      if (isCancelled?.()) return null
      const buffer = await local.synthesize(text, voice, KOKORO_SPEED, { maxAttempts, retryUntil })
      return buffer && { buffer, mime: 'audio/wav', voice, engine: 'kokoro', fallback }
    }

    let voice = localVoices.resolveVoice(voiceId).id
    const engine = onlineEngineFor(voiceId)
    if (engine) {
      const buffer = await engine.synthesize(text, voiceId)
      if (buffer) return { buffer, mime: 'audio/mpeg', voice: voiceId, engine: engine.name, fallback: false }
      const language = engine.resolveVoice(voiceId)?.language ?? ''
      if (!kokoroSpeaks(language)) return null
      voice = localVoices.languageDefaultVoiceId(language)
    }

    const result = await speakLocally(voice, engine !== undefined)
    const lastResort = localVoices.getDefaultVoice().id
    return result || voice === lastResort ? result : speakLocally(lastResort, true, FALLBACK_ATTEMPTS)
  }

  return {
    synthesize,
    getLanguages,
    normalizeLanguageCode,
    getVoices,
    getDefaultVoice: localVoices.getDefaultVoice,
    engineFor: (voiceId: string): VoiceEngineName => onlineEngineFor(voiceId)?.name ?? 'kokoro',
    isKnownVoice: (voiceId: string): boolean =>
      onlineEngineFor(voiceId) !== undefined || localVoices.resolveVoice(voiceId).id === voiceId,
  }
}
