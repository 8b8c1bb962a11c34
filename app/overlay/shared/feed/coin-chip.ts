import { element } from '../element.ts'

export function coinChip(coins: number): HTMLElement {
  return element('span', 'feed-coins', `${coins} `, element('span', 'feed-coin', '🪙'))
}
