import './odometer.css'
import { titleLine } from '../../shared/counting/stage.ts'
import { element } from '../../shared/element.ts'
import { type CounterView, MINUS } from '../view.ts'

const MIN_COLUMNS = 3

const newWheel = () => element('div', 'wheel', ...[...'0123456789'].map(digit => element('div', '', digit)))

export function odometer(): CounterView {
  const sign = element('div', 'cell sign', MINUS)
  const panel = element('div', 'panel')
  let wheels: HTMLElement[] = []

  return {
    node: element('div', 'odometer column', titleLine(), panel),
    show(value) {
      const digits = String(Math.abs(value)).padStart(MIN_COLUMNS, '0')
      if (wheels.length !== digits.length) {
        wheels = Array.from(digits, newWheel)
        panel.replaceChildren(sign, ...wheels.map(wheel => element('div', 'cell', wheel)))
      }
      sign.hidden = value >= 0
      for (const [place, wheel] of wheels.entries()) {
        wheel.style.transform = `translateY(${Number(digits[place]) * -10}%)`
      }
    },
  }
}
