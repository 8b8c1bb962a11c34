export type OnlineEngineName = 'google' | 'streamlabs'
export type VoiceEngineName = OnlineEngineName | 'kokoro'

export const GENDER_SYMBOLS = { female: '♀', male: '♂', '': '' } as const

export interface TtsLanguage {
  /** In lower case, such as "en-us". */
  code: string
  label: string
  /** The local model's letter for the language, or empty. */
  langCode: string
  /** Whether the local model speaks it. */
  kokoro: boolean
}

export interface TtsVoice {
  id: string
  name: string
  gender: keyof typeof GENDER_SYMBOLS
  genderSymbol: string
  /** The `code` of its language. */
  language: string
  languageLabel: string
  langCode: string
  /** Of quality, from "A" to "F+"; "-" where none is known. */
  grade: string
  /** A few words on how it sounds, or empty. */
  vibe: string
  /** Absent on local voices. */
  engine?: OnlineEngineName
  /** On online voices: whether a local one can step in. */
  kokoroFallback?: boolean
  /** On local voices. */
  isDefault?: boolean
  /** Why it can't speak now, for the streamer to read. */
  problem?: string
}
