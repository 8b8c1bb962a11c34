import { timerText } from '#contracts/features/timer.ts'
import { confirmAction } from './controls/dialog.tsx'

/** A new start value replaces what a paused timer has left, and that may be hours that viewers have added. */
export function askForPausedTime(left: number, next: number): Promise<boolean> {
  return confirmAction({
    title: `Set the paused timer to ${timerText(next)}?`,
    text: `It stands at ${timerText(left)}, and that time would be gone.`,
    action: `Set to ${timerText(next)}`,
    cancel: `Keep ${timerText(left)}`,
    danger: true,
  })
}
