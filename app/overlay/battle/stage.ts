import './stage.css'
import { resolveFont } from '#contracts/fonts.ts'
import type { BattleOverlaySettings } from '#contracts/settings/battle-overlay.ts'
import { element, setText } from '../shared/element.ts'
import { scatter } from './scatter.ts'

export type Phase = 'idle' | 'skeleton' | 'joining' | 'live' | 'champion'

/** The height that the join view and the champion card are drawn for, and what the header and margins take. */
const VIEW_HEIGHT = 520
const FRAME_HEIGHT = 120
/** Of the column and the margins beside it. */
const MARGINS = 36

const SKELETON = [
  ['short', 'title', 'title', 'disc', 'short', 'dots'],
  ['short', 'title', 'bar', 'bar wide', 'bar gold'],
  ['disc gold', 'title', 'short', 'short'],
]

function skeleton(): HTMLElement {
  const panel = (blocks: string[]) => element('div', '', ...blocks.map(block => element('i', block)))
  return element('section', 'skeleton', ...SKELETON.map(panel))
}

/** The column with its backdrop and header. Its phase decides which of the bodies shows. */
export function createStage(...bodies: HTMLElement[]) {
  const roundPill = element('p', 'round-pill', 'Warmup')
  const remaining = element('b', '', '0')
  const bubbles = scatter(9, {
    width: [8, 34, 'px'],
    'animation-duration': [9, 18, 's'],
    'animation-delay': [-18, 0, 's'],
  })
  const header = element(
    'header',
    '',
    element('p', 'badge', 'Chat ', element('em', '', 'Battle')),
    element('p', 'on-air', 'Live'),
    roundPill,
    element('p', 'remaining', 'Remaining', remaining),
  )
  const column = element(
    'div',
    'column',
    element('div', 'backdrop', ...bubbles),
    header,
    ...bodies,
    skeleton(),
  )
  const root = element('main', 'battle', column)
  root.dataset.phase = 'idle'
  document.body.append(root)
  let leastWidth = 0

  /** A narrower source would cut off the words at its edge. */
  function fitSource(): void {
    root.style.transform = innerWidth < leastWidth ? `scale(${innerWidth / leastWidth})` : ''
  }
  addEventListener('resize', fitSource)

  return {
    phase: () => root.dataset.phase as Phase,

    setPhase(phase: Phase): void {
      root.dataset.phase = phase
    },

    setRoundLabel(name: string, isFinal = false): void {
      setText(roundPill, name)
      roundPill.classList.toggle('is-final', isFinal)
    },

    setRemaining: (count: number) => setText(remaining, String(count)),

    setLook(config: BattleOverlaySettings): void {
      const { glassMode, position, motion, overlayHeight } = config
      Object.assign(root.dataset, { glassMode, position, motion })
      root.style.fontFamily = resolveFont(config.font, 'fredoka').cssFamily
      root.style.setProperty('--height', `${overlayHeight}px`)
      root.style.setProperty('--fit', String(Math.min(1, (overlayHeight - FRAME_HEIGHT) / VIEW_HEIGHT)))
      root.classList.toggle('no-stats', !config.showChampionStats)
      column.style.width = `${config.columnWidth}px`
      leastWidth = config.columnWidth + MARGINS
      root.style.setProperty('--least-width', `${leastWidth}px`)
      fitSource()
      header.hidden = !config.showHeader
    },
  }
}
