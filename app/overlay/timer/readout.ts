import { timerText } from '#contracts/features/timer.ts'
import { resolveFont } from '#contracts/fonts.ts'
import type { TimerOverlaySettings } from '#contracts/settings/timer-overlay.ts'
import { isDark } from '../shared/color-channels.ts'
import { rowChannels } from '../shared/colors.ts'
import { element } from '../shared/element.ts'

const HIDE_GRACE_MS = 5000
const FADE_MS = 500
const JUMP_MS = 500
/** Plain red, at 76, is still bright in figures this large. */
const DARK_BELOW = 70

/** The figures in the middle of the page. They shrink where the source is too small for them. */
export function createReadout() {
  const root = element('div')
  root.id = 'timer-root'
  root.hidden = true
  root.setAttribute('aria-live', 'polite')
  root.setAttribute('aria-atomic', 'true')
  const stage = element('div', 'timer-stage', root)
  document.body.append(stage)
  let hiding: number | undefined

  function fit(): void {
    const scale = Math.min(1, innerWidth / stage.offsetWidth, innerHeight / stage.offsetHeight)
    stage.style.setProperty('--fit', String(scale))
  }
  new ResizeObserver(fit).observe(stage)
  addEventListener('resize', fit)

  function setHidden(isHidden: boolean): void {
    clearTimeout(hiding)
    hiding = undefined
    root.classList.remove('fading')
    root.hidden = isHidden
  }

  function fade(): void {
    root.classList.add('fading')
    hiding = window.setTimeout(() => setHidden(true), FADE_MS)
  }

  return {
    setLook(look: TimerOverlaySettings): void {
      Object.assign(root.style, {
        fontFamily: resolveFont(look.font).cssFamily,
        fontSize: `${look.fontSize}px`,
        lineHeight: String(1 + look.lineSpacing / 100),
        letterSpacing: `${look.letterSpacing}px`,
        color: look.textColor,
        backgroundColor: `rgb(${rowChannels(look.bgColor)} / ${look.bgOpacity})`,
      })
      root.style.setProperty('--spacing', `${look.letterSpacing}px`)
      root.style.setProperty('--edge', isDark(look.textColor, DARK_BELOW) ? 'white' : 'var(--z-night)')
      root.classList.toggle('outlined', look.bgOpacity < 0.8)
    },

    setSeconds(seconds: number): void {
      const text = timerText(seconds)
      if (text === root.textContent) return
      root.replaceChildren(...[...text].map(sign => element('span', sign === ':' ? '' : 'digit', sign)))
    },

    jump(): void {
      root.animate({ transform: ['scale(1.3)', 'scale(1)'] }, { duration: JUMP_MS, easing: 'ease-out' })
    },

    show: () => setHidden(false),

    /** With `grace`, viewers get a moment to see the 00:00. */
    hide({ grace }: { grace: boolean }): void {
      if (hiding !== undefined) return
      if (grace) hiding = window.setTimeout(fade, HIDE_GRACE_MS)
      else setHidden(true)
    },
  }
}
