import './esports-bar.css'
import { element } from '../../shared/element.ts'
import { twoSides } from '../view.ts'

/** The block leans, and the layer inside it stands the text upright again. */
const block = (kind: string, content: Node | string) =>
  element('div', `block ${kind}`, element('div', '', content))

export const esportsBar = () =>
  twoSides((wins, losses) =>
    element(
      'div',
      'esports',
      block('name', wins.label),
      block('score w', wins.figure),
      block('versus', 'VS'),
      block('score l', losses.figure),
      block('name', losses.label),
    ),
  )
