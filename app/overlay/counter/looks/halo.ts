import './halo.css'
import { fitTitle, titleLine } from '../../shared/counting/stage.ts'
import { element } from '../../shared/element.ts'
import { bumpingNumber, type CounterView } from '../view.ts'

const DOTS = 6

export function halo(): CounterView {
  const dots = Array.from({ length: DOTS }, (_, place) => {
    const dot = element('i')
    dot.style.setProperty('--angle', `${(place * 360) / DOTS}deg`)
    return dot
  })
  const number = bumpingNumber()
  const title = titleLine()
  const disc = element('div', 'disc')
  const words = element('div', 'column', title, number.node)
  return {
    node: element('div', 'halo layers floating', disc, element('div', 'ring', ...dots), words),
    show: number.show,
    fitInside: () => fitTitle(title, 0.7 * disc.offsetWidth, 0.2 * disc.offsetWidth),
  }
}
