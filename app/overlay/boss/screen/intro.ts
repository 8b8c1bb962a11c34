import { INTRO_COUNTDOWN_FROM, INTRO_TICK_MS, INTRO_TITLE_MS } from '#contracts/features/boss.ts'
import { element, setText } from '../../shared/element.ts'
import { replayable } from './replay.ts'

const LOGO: Keyframe[] = [
  { opacity: 0, transform: 'scale(0.68)', easing: 'ease-out' },
  { opacity: 1, transform: 'scale(1.1)', offset: 0.12, easing: 'ease-in-out' },
  { opacity: 1, transform: 'scale(1)', offset: 0.24 },
  { opacity: 1, transform: 'scale(1)', offset: 0.78, easing: 'ease-in' },
  { opacity: 0, transform: 'scale(0.92)' },
]
const POP: Keyframe[] = [0.72, 1.08, 1].map(size => ({ transform: `scale(${size})`, easing: 'ease-out' }))

/** The logo, then 3, 2, 1. `onBeat` comes with the logo and with each digit. */
export function createIntro(onBeat: () => void) {
  const logo = element('img', 'intro-logo')
  logo.src = '/images/battle/boss-battle-logo.png'
  logo.alt = 'Boss Battle!'
  const digit = element('div', 'intro-digit inked')
  const showLogo = replayable(logo, LOGO, INTRO_TITLE_MS)
  const pop = replayable(digit, POP, 260)
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Step -1 is the logo. A page that is loaded meanwhile joins in where the others are. */
  function paintIntroCountdown(startedAt: number, step: number): void {
    if (step >= INTRO_COUNTDOWN_FROM) return
    if (step >= 0) {
      setText(digit, String(INTRO_COUNTDOWN_FROM - step))
      pop.play()
    }
    onBeat()
    const nextAt = startedAt + INTRO_TITLE_MS + (step + 1) * INTRO_TICK_MS
    timer = setTimeout(paintIntroCountdown, nextAt - Date.now(), startedAt, step + 1)
  }

  function stopIntroPresentation(): void {
    clearTimeout(timer)
    showLogo.cancel()
    setText(digit, '')
  }

  function startIntroPresentation(startedAt: number): void {
    stopIntroPresentation()
    const elapsed = Math.max(0, Date.now() - startedAt)
    showLogo.play(elapsed)
    paintIntroCountdown(startedAt, Math.max(-1, Math.floor((elapsed - INTRO_TITLE_MS) / INTRO_TICK_MS)))
  }

  return { node: element('div', 'intro', logo, digit), startIntroPresentation, stopIntroPresentation }
}
