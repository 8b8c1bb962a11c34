import './flip-board.css'
import { play } from '../../shared/counting/motion.ts'
import { element } from '../../shared/element.ts'
import { isMotionReduced } from '../../shared/overlay-motion.ts'
import { type Figure, sideBySide, twoSides } from '../view.ts'

const MIN_FLAPS = 2
/** When the flap stands edge-on. */
const HALF_TURN_MS = 250

function newFlap(first: string) {
  const node = element('div', 'flap', first)
  let wanted = first
  let pendingWrite: number | undefined

  function show(digit: string, animate: boolean): void {
    // A flap on its way to this digit goes on: begun anew at each quick change, it would never arrive.
    if (animate && digit === wanted) return
    wanted = digit
    clearTimeout(pendingWrite)
    if (node.textContent === digit) return
    const write = () => node.replaceChildren(digit)
    if (animate && !isMotionReduced()) {
      play(node, 'turn')
      pendingWrite = window.setTimeout(write, HALF_TURN_MS)
    } else write()
  }

  return { node, show }
}

function flaps(): Figure {
  const node = element('div', 'flaps')
  let row: ReturnType<typeof newFlap>[] = []
  return {
    node,
    show(count, animate) {
      const digits = String(count).padStart(MIN_FLAPS, '0')
      if (row.length !== digits.length) {
        row = Array.from(digits, newFlap)
        node.replaceChildren(...row.map(flap => element('div', 'slot', flap.node)))
      }
      for (const [place, flap] of row.entries()) flap.show(digits.charAt(place), animate)
    },
  }
}

export const flipBoard = () => twoSides(sideBySide('flip', 'board column'), flaps)
