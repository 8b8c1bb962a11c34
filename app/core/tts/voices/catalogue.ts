import type { TtsLanguage, TtsVoice } from '#contracts/features/tts-voices.ts'
import { textOf } from '#contracts/readers.ts'

export type EngineLanguage = Omit<TtsLanguage, 'kokoro'>

/** Ids and language codes come from forms and hand-edited files. */
export const lookupKey = (value: unknown): string => textOf(value).trim().toLowerCase()

/** Copies of the voices of one language; of all, when none is named. */
export function voicesOf<Voice extends TtsVoice>(voices: Voice[], language: unknown): Voice[] {
  const code = lookupKey(language)
  return voices.filter(voice => !code || voice.language === code).map(voice => ({ ...voice }))
}

/** In the order of their first voices. */
export function languagesOf(voices: TtsVoice[]): EngineLanguage[] {
  const languages = new Map<string, EngineLanguage>()
  for (const { language: code, languageLabel: label, langCode } of voices) {
    if (!languages.has(code)) languages.set(code, { code, label, langCode })
  }
  return [...languages.values()]
}
