import './bubble.css'
import { fitTitle, titleLine } from '../../shared/counting/stage.ts'
import { element } from '../../shared/element.ts'
import { bumpingNumber, type CounterView } from '../view.ts'

const FEW_POPS = 3
/** A source that nobody sees ends no animations. */
const POP_LIFETIME_MS = 2000

function popsFor(value: number): number {
  if (value <= 0 || value % 10 !== 0) return FEW_POPS
  return value % 100 === 0 ? 14 : 8
}

function newPop(leastSize: number): HTMLElement {
  const pop = element('i', 'pop')
  const size = leastSize + Math.random() * 14
  Object.assign(pop.style, {
    width: `${size}px`,
    height: `${size}px`,
    left: `calc((100% - ${size}px) * ${Math.random().toFixed(3)})`,
    bottom: `${10 + Math.random() * 50}%`,
    animationDelay: `${Math.random() * 0.15}s`,
  })
  pop.onanimationend = () => pop.remove()
  setTimeout(() => pop.remove(), POP_LIFETIME_MS)
  return pop
}

export function bubble(): CounterView {
  const number = bumpingNumber()
  const title = titleLine()
  const soap = element('div', 'soap')
  return {
    node: element('div', 'bubble layers floating', soap, element('div', 'column', title, number.node)),
    fitInside: () => fitTitle(title, 0.72 * soap.offsetWidth, 0.2 * soap.offsetWidth),
    show(value, delta) {
      number.show(value, delta)
      if (delta <= 0) return
      const pops = popsFor(value)
      soap.append(...Array.from({ length: pops }, () => newPop(pops === FEW_POPS ? 12 : 10)))
    },
  }
}
