import './placement-skeleton.css'
import { element } from './element.ts'

/** A block of a stand-in that has no plate behind it, and so brings its own. */
export function greyBlock(width: number, height: number, corners = 8): HTMLElement {
  const block = element('div', 'zintra-skel zintra-skel-bare')
  block.style.width = `${Math.round(width)}px`
  block.style.height = `${Math.round(height)}px`
  block.style.borderRadius = `${corners}px`
  return block
}
