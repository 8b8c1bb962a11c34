import { GENDER_SYMBOLS, type TtsVoice } from '#contracts/features/tts-voices.ts'

export interface GoogleVoice extends TtsVoice {
  /** These two as the service wants them. */
  lang: string
  googleGender: 'female' | 'male'
}

const LANGUAGES: [code: string, label: string, tag: string, voices: 1 | 2][] = [
  ['en-us', 'English (US)', 'en-US', 2],
  ['am', 'Amharic', 'am-ET', 2],
  ['ar', 'Arabic', 'ar-SA', 2],
  ['bn', 'Bengali', 'bn-IN', 2],
  ['my', 'Burmese', 'my-MM', 1],
  ['hr', 'Croatian', 'hr-HR', 2],
  ['da', 'Danish', 'da-DK', 2],
  ['nl', 'Dutch', 'nl-NL', 2],
  ['fil', 'Filipino', 'fil-PH', 2],
  ['fi', 'Finnish', 'fi-FI', 1],
  ['de', 'German', 'de-DE', 2],
  ['gu', 'Gujarati', 'gu-IN', 2],
  ['he', 'Hebrew', 'he-IL', 2],
  ['id', 'Indonesian', 'id-ID', 2],
  ['jv', 'Javanese', 'jv-ID', 1],
  ['kn', 'Kannada', 'kn-IN', 2],
  ['ko', 'Korean', 'ko-KR', 2],
  ['ms', 'Malay', 'ms-MY', 2],
  ['ml', 'Malayalam', 'ml-IN', 2],
  ['mr', 'Marathi', 'mr-IN', 2],
  ['no', 'Norwegian', 'nb-NO', 2],
  ['pl', 'Polish', 'pl-PL', 2],
  ['pa', 'Punjabi', 'pa-IN', 2],
  ['ro', 'Romanian', 'ro-RO', 1],
  ['ru', 'Russian', 'ru-RU', 2],
  ['sv', 'Swedish', 'sv-SE', 2],
  ['ta', 'Tamil', 'ta-IN', 2],
  ['te', 'Telugu', 'te-IN', 2],
  ['th', 'Thai', 'th-TH', 2],
  ['tr', 'Turkish', 'tr-TR', 2],
  ['vi', 'Vietnamese', 'vi-VN', 2],
]

const KINDS = {
  1: [{ suffix: '', name: 'Classic', gender: '' }],
  2: [
    { suffix: '-female', name: 'Female - Classic', gender: 'female' },
    { suffix: '-male', name: 'Male - Classic', gender: 'male' },
  ],
} as const

export const GOOGLE_VOICES = LANGUAGES.flatMap(([code, label, tag, count]) =>
  KINDS[count].map(
    ({ suffix, name, gender }): GoogleVoice => ({
      id: (code === 'en-us' ? 'google' : `google-${code}`) + suffix,
      name,
      gender,
      genderSymbol: GENDER_SYMBOLS[gender],
      language: code,
      languageLabel: label,
      langCode: code === 'en-us' ? 'a' : '',
      grade: '-',
      vibe: '',
      engine: 'google',
      lang: tag,
      googleGender: gender || 'female',
    }),
  ),
)
