import { signal } from '@preact/signals'
import type { TtsVoice } from '#contracts/features/tts-voices.ts'
import { type TtsSettings, ttsDefaults } from '#contracts/settings/tts.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask } from '../../../shared/local-server.ts'
import type { SettingsHooks } from '../../frame/module.ts'
import { bindSettings } from '../../frame/saving/bind-settings.ts'
import { createTtsPlayer } from './player.ts'
import { type ListedVoice, sortVoicesForDisplay } from './voice-labels.ts'

const DEFAULT_LANGUAGES = [{ code: 'en-us', label: 'English (US)' }]
const DEFAULT_VOICES: ListedVoice[] = [{ id: 'Luna', name: 'Luna', gender: 'female', vibe: 'Warm, friendly' }]

export const tts = bindSettings('tts', {
  persist: section => ask('POST /api/tts/settings', { ...section, voice: selectedVoice() }),
  failure: 'TTS settings save failed. Close again to retry.',
})
export const player = createTtsPlayer(() => tts.value)

export const languages = signal(DEFAULT_LANGUAGES)
/** Of the language that is named. The stand-in for a list that failed to load names none. */
export const voices = signal<{ language?: string; list: ListedVoice[] }>({ list: [] })
/** Chosen, but not saved before its voices are known: language and voice change together. */
export const pendingLanguage = signal<string | undefined>(undefined)

let voiceRequests = 0
let languageChange: Promise<void> | undefined

/** Never one that can't speak, unless none of them can. */
const firstChoice = (list: ListedVoice[]): string =>
  (list.find(({ problem }) => !problem) ?? list[0])?.id ?? ttsDefaults.voice

/** A list that failed to load is no reason to give up the stored voice. */
export function selectedVoice(): string {
  const { language, list } = voices.value
  const { voice } = tts.value
  if (language !== tts.value.language || list.some(({ id }) => id === voice)) return voice
  return firstChoice(list)
}

/** For what is done with one click, and so needs no pause before it is saved. */
export function editNow(change: Partial<TtsSettings>): void {
  tts.edit(change)
  void tts.save()
}

async function loadLanguages(): Promise<void> {
  try {
    const list = await ask('GET /api/tts/languages')
    if (list.length > 0) languages.value = list
  } catch {
    toast('Could not load TTS languages', 'error')
  }
}

/** False when a newer request has taken its place. */
async function loadVoices(language: string): Promise<boolean> {
  const request = ++voiceRequests
  const list: TtsVoice[] | undefined = await ask('GET /api/tts/voices', { language }).catch(() => undefined)
  if (request !== voiceRequests) return false
  if (!list) toast('Could not load TTS voices', 'error')
  voices.value = list ? { language, list: sortVoicesForDisplay(list) } : { list: DEFAULT_VOICES }
  return true
}

/** After something that decides whether a voice can speak, such as a new key. */
export function refreshVoices(): void {
  if (!pendingLanguage.value && voices.value.language) void loadVoices(voices.value.language)
}

export function changeLanguage(language: string): void {
  pendingLanguage.value = language
  languageChange = loadVoices(language).then(isNewest => {
    if (!isNewest) return
    const { list } = voices.value
    const { voice } = tts.value
    tts.edit({ language, voice: list.some(({ id }) => id === voice) ? voice : firstChoice(list) })
    pendingLanguage.value = undefined
  })
}

async function languageSettled(): Promise<void> {
  while (pendingLanguage.value) await languageChange
}

export const settingsHooks: SettingsHooks = {
  prepareForSettingsReload: () => languageSettled().then(() => tts.prepareForSettingsReload?.() ?? null),
  flushAutosave: () => languageSettled().then(tts.flushAutosave),
  applySettings(settings, load) {
    if (pendingLanguage.value) return
    tts.applySettings?.(settings, load)
    if (languages.value === DEFAULT_LANGUAGES) void loadLanguages()
    if (voices.value.language !== tts.value.language) void loadVoices(tts.value.language)
  },
}
