import type { TtsMessage } from '#contracts/engagement.ts'
import type { TtsDecision } from '#contracts/features/tts.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import type { VoiceDirectory } from '#contracts/settings/tts.ts'
import { type Clock, completeClock } from '../../clock.ts'
import type { EngagementOptions } from '../../engagement/context.ts'
import { withNewest } from '../../engagement/session.ts'
import { publicUser, type ViewerRecord } from '../../engagement/viewers.ts'
import type { Voices } from '../voices/voices.ts'
import { createAdmission } from './admission.ts'
import { getConfig, specialUserFor, type TtsConfig } from './config.ts'
import { hasUnreadableScript } from './scripts.ts'
import { createSynthesisQueue, type SynthesisDeps } from './synthesis-queue.ts'

interface SpeechDeps extends Partial<Clock>, Pick<SynthesisDeps, 'events' | 'broadcast'> {
  readSettings(): Settings
  voices: SynthesisDeps['voices'] & VoiceDirectory & Pick<Voices, 'getVoices'>
  nextId(prefix: string): string
}

/** Reads chat aloud: admits a line, gives it a voice, tells the pages and has it synthesised. */
export function createSpeech({ readSettings, nextId, ...given }: SpeechDeps) {
  const deps = { ...given, ...completeClock(given) }
  const { voices, broadcast, wallNow, monotonicNow } = deps
  const admission = createAdmission(monotonicNow)
  const queue = createSynthesisQueue({
    ...deps,
    isEnabled: () => configOf(readSettings()).enabled,
  })
  /** Every chat line asks, and the store hands out the same object until something is saved. */
  const configs = new WeakMap<Settings, TtsConfig>()
  let ttsQueue: TtsMessage[] = []

  function configOf(settings: Settings): TtsConfig {
    const config = configs.get(settings) ?? getConfig(settings, voices)
    configs.set(settings, config)
    return config
  }

  /** The line has passed for the language that is set, and a viewer's own voice may know another one. */
  function canRead(voiceId: string, text: string): boolean {
    const language = voices.getVoices().find(({ id }) => id === voiceId)?.language ?? ''
    return !hasUnreadableScript(text, language)
  }

  function chooseVoice(config: TtsConfig, viewer: ViewerRecord, text: string): string {
    const own = specialUserFor(config, viewer)?.voice ?? 'default'
    if (own !== 'default' && canRead(own, text)) return own
    const choices = config.randomVoice
      ? voices.getVoices(config.language).filter(({ problem }) => !problem)
      : []
    return choices[Math.floor(Math.random() * choices.length)]?.id ?? config.voice
  }

  function enqueueTts(config: TtsConfig, viewer: ViewerRecord, text: string): TtsDecision {
    const { maxQueueLength } = config.spam
    if (!queue.hasRoom(maxQueueLength)) return { status: 'ignored', reason: 'queue-full' }
    const message: TtsMessage = {
      id: nextId('tts'),
      platform: viewer.platform,
      user: publicUser(viewer),
      text,
      voice: chooseVoice(config, viewer, text),
      timestamp: wallNow(),
    }
    ttsQueue = withNewest(ttsQueue, message, maxQueueLength)
    broadcast('tts-message', message)
    queue.add(message)
    return { status: 'queued', reason: 'accepted' }
  }

  return {
    handleChat(comment: string, viewer: ViewerRecord, options: EngagementOptions): void {
      const settings = readSettings()
      const config = configOf(settings)
      const verdict = admission.shouldQueueTts({ comment, viewer, options }, config, settings.tiktokUsername)
      if (!verdict) return
      const decision: TtsDecision =
        'text' in verdict ? enqueueTts(config, viewer, verdict.text) : { status: 'ignored', ...verdict }
      options.onTtsDecision?.(decision)
    },

    /** The latest lines that were admitted, spoken or not, oldest first. */
    getTtsQueue: (): TtsMessage[] => ttsQueue,
    clearPendingTts: queue.clearPendingTts,

    /** What waits to be spoken still is. */
    resetSession(): void {
      ttsQueue = []
      admission.forgetViewers()
    },
  }
}
