import type { GoalOverlaySettings } from '#contracts/settings/goal-overlay.ts'
import { element } from '../element.ts'
import { progressPercent } from './config.ts'
import { createTexts, type Drawing, fontSizeOf, shrink } from './drawing.ts'

/** The presets with a row of text above a bar. */

type Texts = ReturnType<typeof createTexts>

/** In pixels. A title that one line would make smaller than this takes more lines. */
const SMALLEST_SINGLE_LINE = 18
const SMALLEST_WRAPPED = 14
const GRADIENT_GAP = 10
/** Of the capsule's row, as in the style sheet. */
const PILL_SHARES = { title: 0.58, counter: 0.52 }

/** Widths are rounded to whole pixels, hence the one to spare. */
const roomFor = (text: HTMLElement) =>
  text.scrollWidth > text.clientWidth ? (text.clientWidth - 1) / text.scrollWidth : 1

function fitTitle(title: HTMLElement): void {
  const styled = fontSizeOf(title)
  const onOneLine = styled * roomFor(title)
  const wraps = onOneLine < Math.min(styled * 0.8, SMALLEST_SINGLE_LINE)
  // Two lines hold a little less than twice as much as one.
  const size = wraps
    ? Math.min(styled, SMALLEST_SINGLE_LINE, Math.max(SMALLEST_WRAPPED, onOneLine * 1.8))
    : onOneLine
  title.style.fontSize = `${size}px`
  title.classList.toggle('zgo-wrapped', wraps)
}

/** One gradient runs through title and counter, as if they were one text. */
function syncTextGradient(row: HTMLElement): void {
  let width = 0
  const pieces = [...row.querySelectorAll<HTMLElement>('.zgo-ink')].map(piece => {
    const start = width
    width += piece.offsetWidth + (piece.matches('.zgo-title') ? GRADIENT_GAP : 0)
    return { piece, start }
  })
  for (const { piece, start } of pieces) {
    piece.style.backgroundSize = `${width}px 100%`
    piece.style.backgroundPositionX = `${-start}px`
  }
}

function barDrawing(root: HTMLElement, row: HTMLElement, texts: Texts, makeRoom?: () => void): Drawing {
  const { titles, counter } = texts
  const bars = root.querySelectorAll<HTMLElement>('.zgo-fill, .zgo-halo')
  return {
    root,
    show(numbers) {
      texts.show(numbers)
      // Not on the whole drawing: the browser would keep all of its styles anew for each number.
      for (const bar of bars) bar.style.setProperty('--zgo-progress', `${progressPercent(numbers)}%`)
    },
    fit() {
      for (const text of [...titles, counter]) {
        text.style.fontSize = ''
        text.classList.remove('zgo-wrapped')
      }
      makeRoom?.()
      // The numbers first: the title has what they leave.
      shrink(counter, roomFor(counter))
      titles.forEach(fitTitle)
      if (root.matches('.zgo-text-gradient')) syncTextGradient(row)
    },
  }
}

const rowOf = (className: string, { titles, counter }: Texts) =>
  element('div', `zgo-row zgo-edged ${className}`, ...titles, counter)

/** The glow lies beside the track, which would clip it. */
function meter(...layers: HTMLElement[]): HTMLElement {
  const track = element('div', 'zgo-track', element('div', 'zgo-fill'), ...layers)
  return element('div', 'zgo-meter', element('div', 'zgo-halo'), track)
}

export function renderFrost(config: GoalOverlaySettings): Drawing {
  const texts = createTexts('frost', config)
  const row = rowOf('zgo-frost-header', texts)
  const content = element('div', 'zgo-unskew', row, meter(element('div', 'zgo-shine')))
  return barDrawing(element('div', 'zgo-overlay zgo-frost', content), row, texts)
}

export function renderRibbon(config: GoalOverlaySettings): Drawing {
  const texts = createTexts('ribbon', config)
  const row = rowOf('zgo-ribbon-row', texts)
  return barDrawing(element('div', 'zgo-overlay zgo-ribbon', row, meter()), row, texts)
}

export function renderPill(config: GoalOverlaySettings): Drawing {
  const texts = createTexts('pill', config)
  const row = rowOf('zgo-pill-row', texts)
  const number = element('span', 'zgo-chip-number', texts.percent)
  const unit = element('span', 'zgo-chip-unit', number, element('span', 'zgo-chip-percent', '%'))
  const chip = element('div', 'zgo-chip', element('div', 'zgo-chip-value', unit))
  const body = element('div', 'zgo-pill-body zgo-unskew', row, meter())
  const root = element('div', 'zgo-overlay zgo-pill', element('div', 'zgo-unskew', chip), body)

  /** The capsule grows before its texts shrink. */
  function widen(): void {
    root.style.width = ''
    const needed = Math.max(
      ...texts.titles.map(title => (title.scrollWidth + 1) / PILL_SHARES.title),
      (texts.counter.scrollWidth + 1) / PILL_SHARES.counter,
    )
    root.style.width = `${root.offsetWidth + 1 + Math.max(0, needed - row.clientWidth)}px`
    unit.style.fontSize = ''
    shrink(unit, (unit.parentElement!.clientWidth - 4) / unit.offsetWidth)
  }
  return barDrawing(root, row, texts, widen)
}
