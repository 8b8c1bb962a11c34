import { signal } from '@preact/signals'
import { clamp } from '#contracts/readers.ts'
import { recall, remember } from '../../frame/remembered.ts'

const KEY = 'zintra.timer.stepMinutes'

export const STEP = { min: 0.25, max: 1440, step: 0.25, whenEmpty: 5 }

function readStep(): number {
  const minutes = Number(recall(KEY))
  return minutes > 0 ? clamp(minutes, STEP.min, STEP.max) : STEP.whenEmpty
}

/** What a click adds or takes away. */
export const stepMinutes = signal(readStep())

export function setStep(minutes: number): void {
  stepMinutes.value = minutes
  remember(KEY, String(minutes))
}
