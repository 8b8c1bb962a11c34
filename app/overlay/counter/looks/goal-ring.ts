import './goal-ring.css'
import { play } from '../../shared/counting/motion.ts'
import { fitTitle, titleLine } from '../../shared/counting/stage.ts'
import { element } from '../../shared/element.ts'
import { type CounterView, formatValue } from '../view.ts'

const RING_LENGTH = 502
const TITLE_SHARE = 0.42

const RING = `<svg viewBox="0 0 200 200" aria-hidden="true">
  <linearGradient id="shades"><stop offset="0" stop-color="#5fb8ff"/><stop offset="1" class="accent"/></linearGradient>
  <circle class="disc" cx="100" cy="100" r="92"/>
  <circle class="track" cx="100" cy="100" r="80"/>
  <circle class="progress" cx="100" cy="100" r="80" stroke-dasharray="${RING_LENGTH}"/>
</svg>`

function shrinkToFit(text: HTMLElement, width: number, height: number): void {
  text.style.fontSize = ''
  const scale = Math.min(1, width / text.offsetWidth, height / text.offsetHeight)
  text.style.fontSize = `${Number.parseFloat(getComputedStyle(text).fontSize) * scale}px`
}

export function goalRing(): CounterView {
  const title = titleLine()
  const number = element('div', 'number')
  const inside = element('div', 'inside column', title, number)
  const node = element('div', 'goal')
  node.innerHTML = RING
  node.append(inside)
  const progress = node.querySelector<SVGElement>('.progress')!

  return {
    node,
    show(value, delta, { goal }) {
      number.textContent = formatValue(value)
      const share = Math.min(1, Math.max(0, value / goal))
      progress.style.strokeDashoffset = String(RING_LENGTH * (1 - share))
      node.classList.toggle('empty', share === 0)
      node.classList.toggle('done', value >= goal)
      if (value >= goal && value - delta < goal) play(node, 'pulse')
    },
    fitInside() {
      const room = Math.max(1, inside.clientWidth - 2)
      fitTitle(title, room, room * TITLE_SHARE)
      shrinkToFit(number, room, room - title.offsetHeight)
    },
  }
}
