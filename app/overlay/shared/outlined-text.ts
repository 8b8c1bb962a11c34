import './outlined-text.css'
import { element } from './element.ts'

/** Text with a crisp edge, whatever fills it. */
export function createOutlinedText(className: string) {
  const fill = element('span', 'outlined-fill')
  const node = element('div', `outlined ${className}`, fill)
  return {
    node,
    fill,
    write(text: string): void {
      if (node.dataset.text === text) return
      node.dataset.text = text
      fill.textContent = text
    },
  }
}
