import type { GoalOverlaySettings } from '#contracts/settings/goal-overlay.ts'
import { element } from '../element.ts'
import { svg } from '../svg.ts'
import { progressPercent } from './config.ts'
import { createTexts, type Drawing, formatCount, shrink } from './drawing.ts'

/** 280° of a circle of radius 100 about (140, 124), open at the bottom. */
const ARC = 'M 63.3956 188.2788 A 100 100 0 1 1 216.6044 188.2788'
const FITTING_PASSES = 6

/** An id holds for the whole page. */
let gradients = 0

function drawArc({ barMode, barColor, barGradA, barGradB, barGradC }: GoalOverlaySettings) {
  const id = `zgo-arc-${++gradients}`
  const stops = [barGradA, barGradB, barGradC].map((color, index) =>
    svg('stop', { offset: `${index * 50}%`, 'stop-color': color }),
  )
  const stroke = barMode === 'solid' ? barColor : `url(#${id})`
  const progress = svg('path', { class: 'zgo-arc-progress', d: ARC, pathLength: '100', stroke })
  const picture = svg(
    'svg',
    { viewBox: '0 0 280 224', 'aria-hidden': 'true' },
    svg(
      'linearGradient',
      { id, gradientUnits: 'userSpaceOnUse', x1: '40', y1: '124', x2: '240', y2: '124' },
      ...stops,
    ),
    svg('path', { class: 'zgo-arc-shade', d: ARC }),
    svg('path', { class: 'zgo-arc-track', d: ARC }),
    progress,
  )
  return { picture, progress }
}

function innerHeightOf(box: Element): number {
  const { paddingTop, paddingBottom } = getComputedStyle(box)
  return box.clientHeight - Number.parseFloat(paddingTop) - Number.parseFloat(paddingBottom)
}

/** Smaller letters also need fewer lines, so the height falls faster than the size. */
function fitHeight(text: HTMLElement, height: number): void {
  for (let pass = 0; pass < FITTING_PASSES && text.offsetHeight > height; pass++) {
    shrink(text, Math.min(0.95, Math.sqrt(height / text.offsetHeight)))
  }
}

export function renderArc(config: GoalOverlaySettings): Drawing {
  const texts = createTexts('arc', config)
  const { titles, counter } = texts
  const { picture, progress } = drawArc(config)
  const disc = element('div', 'zgo-arc-glass')
  const percent = element(
    'div',
    'zgo-arc-percent zgo-edged',
    element('span', 'zgo-arc-percent-number zgo-ink', texts.percent),
    element('span', 'zgo-arc-percent-unit zgo-ink', '%'),
  )
  const visual = element('div', 'zgo-arc-visual', disc, picture, percent)
  visual.setAttribute('role', 'progressbar')
  Object.assign(visual, { ariaLabel: config.title, ariaValueMin: '0', ariaValueMax: '100' })
  const values = element('div', 'zgo-arc-values zgo-edged', counter)
  const root = element('div', 'zgo-overlay zgo-arc', visual, values, ...titles)
  for (const title of titles) title.classList.add('zgo-edged')

  function fitTexts(): void {
    // Container units would do, but older broadcasting software has none.
    root.style.setProperty('--zgo-arc-inner', `${visual.offsetWidth}px`)
    for (const text of [percent, counter, ...titles]) text.style.fontSize = ''
    const discSize = disc.offsetWidth
    shrink(
      percent,
      Math.min((0.84 * discSize) / percent.offsetWidth, (0.6 * discSize) / percent.offsetHeight),
    )
    shrink(counter, Math.max(1, values.clientWidth - 2) / counter.offsetWidth)
    for (const title of titles) fitHeight(title, 0.2 * root.offsetWidth)
  }

  return {
    root,
    show(numbers) {
      texts.show(numbers)
      progress.style.strokeDasharray = `${progressPercent(numbers)} 100`
      visual.ariaValueNow = texts.percent.data
      visual.ariaValueText = `${formatCount(numbers.current)} of ${formatCount(numbers.goal)}`
    },
    /** An arc that is too tall for its room is narrowed until it fits. */
    fit() {
      const room = root.closest('.zgo-preview-canvas, .stage')
      const height = room ? Math.max(1, innerHeightOf(room) - 8) : Number.POSITIVE_INFINITY
      root.style.maxWidth = ''
      fitTexts()
      for (let pass = 1; pass < FITTING_PASSES && root.offsetHeight > height; pass++) {
        root.style.maxWidth = `${Math.max(1, (root.offsetWidth * height) / root.offsetHeight - 1)}px`
        fitTexts()
      }
    },
  }
}
