import './recent-results.css'
import { FORM_LENGTH } from '#contracts/features/counters.ts'
import { afterFirstPaint } from '../../shared/counting/motion.ts'
import { element } from '../../shared/element.ts'
import { bumpingFigure, type WinLossView } from '../view.ts'

function newDot(animate: boolean): HTMLElement {
  const dot = element('i')
  dot.toggleAttribute('data-new', animate)
  if (animate) afterFirstPaint(() => dot.removeAttribute('data-new'))
  return dot
}

export function recentResults(): WinLossView {
  const [wins, losses] = [bumpingFigure(), bumpingFigure()]
  wins.node.classList.add('w')
  losses.node.classList.add('l')
  const record = element('div', 'record', wins.node, element('div', 'dash', '-'), losses.node)
  const dots = element('div', 'dots')
  const caption = element('div', 'caption caps', `Last ${FORM_LENGTH} games`)

  return {
    node: element('div', 'recent column', record, dots, caption),
    show(score, animate) {
      wins.show(score.wins, animate)
      losses.show(score.losses, animate)
      const form = score.form.slice(-FORM_LENGTH)
      for (const surplus of [...dots.children].slice(form.length)) surplus.remove()
      for (const [place, result] of form.entries()) {
        const dot = dots.children[place] ?? dots.appendChild(newDot(animate))
        dot.className = result
      }
      caption.hidden = form.length === 0
      dots.hidden = form.length === 0
    },
  }
}
