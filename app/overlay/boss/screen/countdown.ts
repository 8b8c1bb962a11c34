import stopwatch from '../../shared/art/stopwatch.svg'
import { element, setText } from '../../shared/element.ts'
import { icon } from './icon.ts'

const STEP_MS = 250
const WARNING_SECONDS = 10

/** The level's clock. The engine only sets it; between its states the page counts by itself. */
export function createCountdown({ onWarning, onEnd }: { onWarning(): void; onEnd(): void }) {
  const value = element('b')
  const node = element('div', 'countdown card', icon(stopwatch, '⏱'), value)
  let timer: ReturnType<typeof setTimeout> | undefined

  function paintCountdown(seconds: number): void {
    setText(value, seconds > 0 ? `${seconds}s` : '--')
    node.classList.toggle('is-idle', seconds <= 0)
    node.classList.toggle('is-danger', seconds > 0 && seconds <= WARNING_SECONDS)
    if (seconds === WARNING_SECONDS) onWarning()
  }

  function stopCountdown(): void {
    clearTimeout(timer)
    paintCountdown(0)
  }

  function countTo(deadline: number): void {
    clearTimeout(timer)
    const leftMs = deadline - performance.now()
    paintCountdown(Math.ceil(leftMs / 1000))
    if (leftMs > 0) timer = setTimeout(countTo, STEP_MS, deadline)
    else onEnd()
  }

  function syncCountdown(seconds: number): void {
    if (seconds > 0) countTo(performance.now() + seconds * 1000 - 1)
    else stopCountdown()
  }

  stopCountdown()
  return { node, syncCountdown, stopCountdown }
}
