import type { TtsMessage } from '../engagement.ts'

export interface TtsEvents {
  'tts-message': (message: TtsMessage) => void
}
