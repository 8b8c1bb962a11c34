import { GENDER_SYMBOLS, type TtsVoice } from '#contracts/features/tts-voices.ts'

export type ListedVoice = Pick<
  TtsVoice,
  'id' | 'name' | 'gender' | 'vibe' | 'engine' | 'kokoroFallback' | 'problem'
>

export const ENGINE_NAMES = { google: 'Google', streamlabs: 'Streamlabs' }

/** What the list doesn't name comes last. */
function rankIn(order: string[], value = ''): number {
  return order.includes(value) ? order.indexOf(value) : order.length
}

export function sortVoicesForDisplay(voices: ListedVoice[]): ListedVoice[] {
  const byEngine = (voice: ListedVoice) => rankIn(['google', 'streamlabs'], voice.engine)
  const byGender = (voice: ListedVoice) => rankIn(['female', 'male'], voice.gender)
  return voices.toSorted((a, b) => byEngine(a) - byEngine(b) || byGender(a) - byGender(b))
}

export function voiceOptionLabel({ id, name, gender, vibe }: ListedVoice): string {
  return `${GENDER_SYMBOLS[gender]} ${name || id}${vibe ? ` — ${vibe}` : ''}`.trimStart()
}
