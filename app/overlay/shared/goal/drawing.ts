import type { GoalOverlaySettings } from '#contracts/settings/goal-overlay.ts'
import { element } from '../element.ts'
import { keepJoined } from '../joined-letters.ts'
import { progressPercent } from './config.ts'

/** A goal in one look. New numbers are written into it, so that its animations run on. */
export interface Drawing {
  root: HTMLElement
  show(config: GoalOverlaySettings): void
  /** Sizes the texts to their room. */
  fit(): void
}

const WHOLE_NUMBER = new Intl.NumberFormat('en-US', { maximumFractionDigits: 0 })

export const formatCount = (count: number) => WHOLE_NUMBER.format(count)

/** The texts that every preset has, under its own class names. */
export function createTexts(preset: string, config: GoalOverlaySettings) {
  const current = element('span', 'zgo-counter-current zgo-ink')
  const suffix = element('span', 'zgo-counter-suffix zgo-ink')
  const percent = new Text()
  const titles = config.showTitle
    ? [element('div', `zgo-title zgo-${preset}-title zgo-ink`, config.title)]
    : []
  for (const title of titles) {
    title.dir = 'auto'
    keepJoined(title)
  }
  return {
    /** One or none. */
    titles,
    counter: element('div', `zgo-counter zgo-${preset}-counter`, current, suffix),
    percent,
    show(numbers: GoalOverlaySettings): void {
      current.textContent = formatCount(numbers.current)
      suffix.textContent = ` / ${formatCount(numbers.goal)}`
      // Rounded down, so that no goal reads 100 before it is reached.
      percent.data = String(Math.floor(progressPercent(numbers)))
    },
  }
}

export const fontSizeOf = (text: HTMLElement) => Number.parseFloat(getComputedStyle(text).fontSize)

/** Makes a text smaller by this factor, and never larger. */
export function shrink(text: HTMLElement, factor: number): void {
  if (factor < 1) text.style.fontSize = `${fontSizeOf(text) * factor}px`
}
