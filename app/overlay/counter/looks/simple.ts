import './simple.css'
import { titleLine } from '../../shared/counting/stage.ts'
import { element } from '../../shared/element.ts'
import { bumpingNumber, type CounterView } from '../view.ts'

export function simple(): CounterView {
  const number = bumpingNumber()
  return { node: element('div', 'simple column', titleLine(), number.node), show: number.show }
}
