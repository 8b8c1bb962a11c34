import './timer.css'
import type { TimerPublicState } from '#contracts/features/timer.ts'
import { normalizeTimerOverlayConfig, timerOverlayDefaults } from '#contracts/settings/timer-overlay.ts'
import { ask } from '../shared/ask.ts'
import { isCustomize, isPreview } from '../shared/page-mode.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import { createConfetti } from './confetti.ts'
import { createReadout } from './readout.ts'

const BUZZ_JUMP_SECONDS = 30

document.title = 'Zintra Timer Overlay'
document.body.classList.toggle('preview', isPreview)
document.body.classList.toggle('customize', isCustomize)

const readout = createReadout()
const burstConfetti = createConfetti()
let config = timerOverlayDefaults
/** None while the application is closed. */
let state: TimerPublicState | undefined
let shown: { seconds: number; running: boolean } | undefined

function render(): void {
  // A customize window shows the start time that is being edited, unless the timer runs.
  const timer = isCustomize && !state?.running ? undefined : state
  const seconds = timer?.remainingSeconds ?? config.defaultStartSeconds
  readout.setSeconds(seconds)

  const hasLeapt = shown && Math.abs(seconds - shown.seconds) > BUZZ_JUMP_SECONDS
  if (hasLeapt && (timer?.running || timer?.paused)) readout.jump()

  const isOver = timer?.hidden || (config.hideAfterExpiry && timer?.expired)
  if (isOver && !isPreview) readout.hide({ grace: shown?.running === true })
  else readout.show()
  shown = { seconds, running: timer?.running === true }
}

function takeState(next: TimerPublicState): void {
  state = next
  render()
}

startOverlay({
  section: 'timerOverlay',
  defaults: timerOverlayDefaults,
  apply(section) {
    config = normalizeTimerOverlayConfig(section)
    readout.setLook(config)
    // Not before the timer has been asked: the start time would flash up on a show.
    if (shown) render()
  },
  state: { read: () => ask('GET /timer-status'), draw: takeState, pushedAs: 'timer-state' },
  events: {
    'timer-state'(next) {
      // A tick after a reconnection may tell of a finish that is long past.
      const hasFinished = state !== undefined && next.finishes > state.finishes && !next.running
      takeState(next)
      if (hasFinished && config.confettiAtExpiry && !isPreview) burstConfetti()
    },
  },
  messages: isPreview ? { 'confetti-preview': burstConfetti } : {},
  onReady: render,
})
