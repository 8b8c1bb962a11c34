import { signal } from '@preact/signals'
import { clamp } from '../../../../../contracts/settings/values.ts'

const KEY = 'zintra.timer.stepMinutes'

export const STEP = { min: 0.25, max: 1440, step: 0.25, whenEmpty: 5 }

function readStep(): number {
  try {
    const minutes = Number(localStorage.getItem(KEY))
    if (minutes > 0) return clamp(minutes, STEP.min, STEP.max)
  } catch (error) {
    console.warn("The timer's step could not be read:", error)
  }
  return STEP.whenEmpty
}

/** What a click adds or takes away. */
export const stepMinutes = signal(readStep())

export function setStep(minutes: number): void {
  stepMinutes.value = minutes
  try {
    localStorage.setItem(KEY, String(minutes))
  } catch (error) {
    console.warn("The timer's step holds only until the window closes:", error)
  }
}
