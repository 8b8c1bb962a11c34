import type { GoalStyle } from '#contracts/settings/goal-overlay.ts'
import { element } from '../element.ts'

const PIECES = 24
const RISE = 70
const LASTS_MS = 1000

/** One burst from the middle of a positioned element. */
export function burstConfetti(host: HTMLElement, style: GoalStyle): void {
  if (style.preset === 'arc' && matchMedia('(prefers-reduced-motion: reduce)').matches) return
  const colors = [style.barGradA, style.barGradB, style.barGradC]
  const layer = element('div', 'zgo-confetti')
  for (let index = 0; index < PIECES; index++) {
    const angle = (2 * Math.PI * index) / PIECES
    const distance = 90 + Math.floor(Math.random() * 121)
    const piece = element('i')
    piece.style.background = colors[index % colors.length]!
    piece.style.setProperty('--angle', `${angle}rad`)
    piece.style.setProperty('--x', `${Math.cos(angle) * distance}px`)
    piece.style.setProperty('--y', `${Math.sin(angle) * distance - RISE}px`)
    layer.append(piece)
  }
  host.append(layer)
  setTimeout(() => layer.remove(), LASTS_MS)
}
