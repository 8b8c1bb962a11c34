import { GENDER_SYMBOLS, type TtsVoice } from '#contracts/features/tts-voices.ts'

export interface StreamlabsVoice extends TtsVoice {
  /** The service's name for it. */
  apiVoice: string
}

type Row = [apiVoice: string, gender: 'female' | 'male', accent?: string]

const LANGUAGES: { code: string; label: string; voices: Row[] }[] = [
  {
    code: 'en-gb',
    label: 'English (UK)',
    voices: [
      ['Brian', 'male'],
      ['Amy', 'female'],
      ['Emma', 'female'],
      ['Geraint', 'male', 'Welsh'],
      ['Arthur', 'male'],
    ],
  },
  {
    code: 'en-us',
    label: 'English (US)',
    voices: [
      ['Joanna', 'female'],
      ['Joey', 'male'],
      ['Justin', 'male'],
      ['Matthew', 'male'],
      ['Salli', 'female'],
      ['Ivy', 'female'],
      ['Kendra', 'female'],
      ['Kimberly', 'female'],
      ['Danielle', 'female'],
      ['Gregory', 'male'],
      ['Ruth', 'female'],
      ['Stephen', 'male'],
      ['Kevin', 'male'],
    ],
  },
  {
    code: 'fr',
    label: 'French',
    voices: [
      ['Celine', 'female'],
      ['Lea', 'female'],
      ['Mathieu', 'male'],
      ['Chantal', 'female', 'Canadian'],
      ['Gabrielle', 'female', 'Canadian'],
      ['Liam', 'male', 'Canadian'],
      ['Remi', 'male'],
    ],
  },
  {
    code: 'de',
    label: 'German',
    voices: [
      ['Hans', 'male'],
      ['Marlene', 'female'],
      ['Vicki', 'female'],
      ['Daniel', 'male'],
    ],
  },
  {
    code: 'es',
    label: 'Spanish',
    voices: [
      ['Conchita', 'female'],
      ['Enrique', 'male'],
      ['Lucia', 'female'],
      ['Miguel', 'male', 'US'],
      ['Penelope', 'female', 'US'],
      ['Mia', 'female', 'Mexican'],
      ['Sergio', 'male'],
      ['Andres', 'male', 'Mexican'],
      ['Pedro', 'male', 'US'],
      ['Lupe', 'female', 'US'],
    ],
  },
  {
    code: 'it',
    label: 'Italian',
    voices: [
      ['Carla', 'female'],
      ['Giorgio', 'male'],
      ['Bianca', 'female'],
      ['Adriano', 'male'],
    ],
  },
  {
    code: 'pt-br',
    label: 'Portuguese (BR)',
    voices: [
      ['Ricardo', 'male'],
      ['Vitoria', 'female'],
      ['Thiago', 'male'],
      ['Camila', 'female'],
    ],
  },
  {
    code: 'nl',
    label: 'Dutch',
    voices: [
      ['Ruben', 'male'],
      ['Lotte', 'female'],
      ['Laura', 'female'],
    ],
  },
  {
    code: 'pl',
    label: 'Polish',
    voices: [
      ['Ewa', 'female'],
      ['Maja', 'female'],
      ['Jacek', 'male'],
      ['Jan', 'male'],
      ['Ola', 'female'],
    ],
  },
  {
    code: 'ru',
    label: 'Russian',
    voices: [
      ['Tatyana', 'female'],
      ['Maxim', 'male'],
    ],
  },
  { code: 'tr', label: 'Turkish', voices: [['Filiz', 'female']] },
  { code: 'ro', label: 'Romanian', voices: [['Carmen', 'female']] },
  {
    code: 'sv',
    label: 'Swedish',
    voices: [
      ['Astrid', 'female'],
      ['Elin', 'female'],
    ],
  },
  {
    code: 'no',
    label: 'Norwegian',
    voices: [
      ['Liv', 'female'],
      ['Ida', 'female'],
    ],
  },
  {
    code: 'da',
    label: 'Danish',
    voices: [
      ['Naja', 'female'],
      ['Mads', 'male'],
      ['Sofie', 'female'],
    ],
  },
  {
    code: 'ja',
    label: 'Japanese',
    voices: [
      ['Mizuki', 'female'],
      ['Takumi', 'male'],
      ['Kazuha', 'female'],
      ['Tomoko', 'female'],
    ],
  },
  { code: 'ko', label: 'Korean', voices: [['Seoyeon', 'female']] },
  { code: 'zh', label: 'Chinese', voices: [['Zhiyu', 'female']] },
  {
    code: 'ar',
    label: 'Arabic',
    voices: [
      ['Zeina', 'female'],
      ['Hala', 'female', 'Gulf'],
      ['Zayd', 'male', 'Gulf'],
    ],
  },
  { code: 'fi', label: 'Finnish', voices: [['Suvi', 'female']] },
]

/** The service spells these without their accents. */
const SHOWN_AS: Record<string, string> = {
  Celine: 'Céline',
  Lea: 'Léa',
  Penelope: 'Penélope',
  Vitoria: 'Vitória',
}

export const STREAMLABS_VOICES = LANGUAGES.flatMap(({ code, label, voices }) =>
  voices.map(
    ([apiVoice, gender, accent = '']): StreamlabsVoice => ({
      id: `streamlabs-${apiVoice.toLowerCase()}`,
      name: SHOWN_AS[apiVoice] ?? apiVoice,
      apiVoice,
      gender,
      genderSymbol: GENDER_SYMBOLS[gender],
      language: code,
      languageLabel: label,
      langCode: '',
      grade: '-',
      vibe: accent,
      engine: 'streamlabs',
    }),
  ),
)
