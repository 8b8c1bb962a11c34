import { GENDER_SYMBOLS, type TtsVoice } from '#contracts/features/tts-voices.ts'
import { type EngineLanguage, languagesOf, lookupKey, voicesOf } from '../catalogue.ts'

export interface LocalVoice extends TtsVoice {
  kokoroId: string
}

type Row = [name: string, kokoroId: string, grade: string, vibe: string]

/** The model's name for a voice begins with the letter of its language, then f or m. A language's first is its default. */
const LANGUAGES: { code: string; label: string; voices: Row[] }[] = [
  {
    code: 'en-us',
    label: 'English (US)',
    voices: [
      ['Luna', 'af_heart', 'A', 'Warm, friendly'],
      ['Bella', 'af_bella', 'A-', 'Elegant, refined'],
      ['Nicole', 'af_nicole', 'B-', 'Professional'],
      ['Sky', 'af_sky', 'C-', 'Bright, energetic'],
      ['Sarah', 'af_sarah', 'C+', 'Clear, articulate'],
      ['Jessica', 'af_jessica', 'D', 'Expressive'],
      ['Kore', 'af_kore', 'C+', 'Soft, gentle'],
      ['Nova', 'af_nova', 'C', 'Artistic, dreamy'],
      ['Alloy', 'af_alloy', 'C', 'Modern, crisp'],
      ['Aoede', 'af_aoede', 'C+', 'Musical, lyrical'],
      ['River', 'af_river', 'D', 'Flowing, calm'],
      ['Atlas', 'am_adam', 'F+', 'Youthful, energetic'],
      ['Echo', 'am_echo', 'D', 'Resonant'],
      ['Fenrir', 'am_fenrir', 'C+', 'Deep, authoritative'],
      ['Liam', 'am_liam', 'D', 'Clear, confident'],
      ['Sage', 'am_michael', 'C+', 'Professional, grounded'],
      ['Onyx', 'am_onyx', 'D', 'Bold, strong'],
      ['Puck', 'am_puck', 'C+', 'Playful'],
      ['Santa', 'am_santa', 'D-', 'Jolly, warm'],
    ],
  },
  {
    code: 'en-gb',
    label: 'English (UK)',
    voices: [
      ['Alice', 'bf_alice', 'D', 'Clear, educated'],
      ['Emma', 'bf_emma', 'B-', 'Sophisticated'],
      ['Isabella', 'bf_isabella', 'C', 'Elegant, proper'],
      ['Daniel', 'bm_daniel', 'D', 'Professional, clear'],
      ['Fable', 'bm_fable', 'C', 'Storyteller, warm'],
      ['George', 'bm_george', 'C', 'Authoritative'],
      ['Lewis', 'bm_lewis', 'D+', 'Confident, articulate'],
    ],
  },
  {
    code: 'ja',
    label: 'Japanese',
    voices: [
      ['Alpha', 'jf_alpha', 'C+', 'Natural, versatile'],
      ['Gongitsune', 'jf_gongitsune', 'C', 'Narrative, folksy'],
      ['Nezumi', 'jf_nezumi', 'C-', 'Delicate, storybook'],
      ['Tebukuro', 'jf_tebukuro', 'C', 'Gentle, expressive'],
      ['Kumo', 'jm_kumo', 'C-', 'Calm, thoughtful'],
    ],
  },
  {
    code: 'zh',
    label: 'Chinese',
    voices: [
      ['Xiaobei', 'zf_xiaobei', 'D', 'Bright, youthful'],
      ['Xiaoni', 'zf_xiaoni', 'D', 'Soft, friendly'],
      ['Xiaoxiao', 'zf_xiaoxiao', 'D', 'Clear, modern'],
      ['Xiaoyi', 'zf_xiaoyi', 'D', 'Warm, natural'],
      ['Yunjian', 'zm_yunjian', 'D', 'Strong, steady'],
      ['Yunxi', 'zm_yunxi', 'D', 'Casual, approachable'],
      ['Yunxia', 'zm_yunxia', 'D', 'Smooth, balanced'],
      ['Yunyang', 'zm_yunyang', 'D', 'Professional, clear'],
    ],
  },
  {
    code: 'es',
    label: 'Spanish',
    voices: [
      ['Dora', 'ef_dora', '-', 'Warm, expressive'],
      ['Alex', 'em_alex', '-', 'Clear, natural'],
      ['Papá Noel', 'em_santa', '-', 'Jolly, festive'],
    ],
  },
  {
    code: 'fr',
    label: 'French',
    voices: [['Siwis', 'ff_siwis', 'B-', 'Clear, refined']],
  },
  {
    code: 'hi',
    label: 'Hindi',
    voices: [
      ['Asha', 'hf_alpha', 'C', 'Warm, natural'],
      ['Priya', 'hf_beta', 'C', 'Bright, clear'],
      ['Omega', 'hm_omega', 'C', 'Steady, grounded'],
      ['Ravi', 'hm_psi', 'C', 'Calm, balanced'],
    ],
  },
  {
    code: 'it',
    label: 'Italian',
    voices: [
      ['Sara', 'if_sara', 'C', 'Warm, expressive'],
      ['Nicola', 'im_nicola', 'C', 'Smooth, natural'],
    ],
  },
  {
    code: 'pt-br',
    label: 'Portuguese (BR)',
    voices: [
      ['Dora Brasil', 'pf_dora', '-', 'Friendly, bright'],
      ['Alex Brasil', 'pm_alex', '-', 'Clear, natural'],
      ['Papai Noel', 'pm_santa', '-', 'Jolly, festive'],
    ],
  },
]

const DEFAULT_VOICE = 'Luna'

/** Nothing that comes with us knows how their characters sound. */
const UNREADABLE = ['ja', 'zh']

const VOICES = LANGUAGES.flatMap(({ code, label, voices }) =>
  voices.map(([name, kokoroId, grade, vibe]): LocalVoice => {
    const gender = kokoroId.charAt(1) === 'f' ? 'female' : 'male'
    return {
      id: name,
      name,
      kokoroId,
      gender,
      genderSymbol: GENDER_SYMBOLS[gender],
      language: code,
      languageLabel: label,
      langCode: kokoroId.charAt(0),
      grade,
      vibe,
      isDefault: name === DEFAULT_VOICE,
    }
  }),
)

export const getLanguages = (): EngineLanguage[] => languagesOf(VOICES)

/** Empty for a language that the model doesn't speak. */
export function normalizeLanguageCode(language: unknown): string {
  const key = lookupKey(language)
  return LANGUAGES.some(({ code }) => code === key) ? key : ''
}

/** Whether the model speaks the language and its texts can be read to it. */
export function canRead(language: unknown): boolean {
  const code = normalizeLanguageCode(language)
  return code !== '' && !UNREADABLE.includes(code)
}

/** All of them for a language that the model doesn't speak. */
export const getVoices = (language?: unknown): LocalVoice[] =>
  voicesOf(VOICES, normalizeLanguageCode(language))

export const getDefaultVoice = (): LocalVoice => ({ ...VOICES.find(voice => voice.isDefault)! })

/** By our name or the model's; the default voice when there is no such one. */
export function resolveVoice(voiceId: unknown): LocalVoice {
  const key = lookupKey(voiceId)
  const voice = VOICES.find(({ id, kokoroId }) => id.toLowerCase() === key || kokoroId === key)
  return voice ? { ...voice } : getDefaultVoice()
}

export function languageDefaultVoiceId(language: unknown): string {
  const code = normalizeLanguageCode(language)
  if (code === 'en-gb') return DEFAULT_VOICE
  return VOICES.find(voice => voice.language === code)?.id ?? DEFAULT_VOICE
}
