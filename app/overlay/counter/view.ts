import type { CounterLook } from '#contracts/settings/counter-overlay.ts'
import { play } from '../shared/counting/motion.ts'
import type { View } from '../shared/counting/stage.ts'
import { element } from '../shared/element.ts'

export interface CounterView extends View {
  /** `delta` is 0 unless the change has just happened before the audience's eyes. */
  show(value: number, delta: number, look: CounterLook): void
}

export const MINUS = '−'

export const formatValue = (value: number) => (value < 0 ? MINUS : '') + Math.abs(value)

/** The count as text, which bumps the way it went. */
export function bumpingNumber() {
  const node = element('div', 'number edged')
  return {
    node,
    show(value: number, delta: number): void {
      const text = formatValue(value)
      node.textContent = text
      node.style.setProperty('--characters', String(text.length))
      if (delta !== 0) play(node, delta > 0 ? 'bump-up' : 'bump-down')
    },
  }
}
