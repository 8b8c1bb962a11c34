import type { TtsDecision } from '#contracts/features/tts.ts'

const TTS_DECISION_REASONS = new Set<TtsDecision['reason']>([
  'accepted',
  'empty-trigger',
  'not-allowed',
  'filtered-empty',
  'command-filtered',
  'cooldown',
  'queue-full',
  'blocked',
  'team-level-unknown',
  'team-level-low',
])

/** Fixed words only: neither the viewer nor their line reaches the log. */
export function logTtsDecision({ status, reason }: TtsDecision): void {
  console.log(`[TTS COMMAND] ${status} reason=${TTS_DECISION_REASONS.has(reason) ? reason : 'unknown'}`)
}
