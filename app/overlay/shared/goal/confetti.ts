import type { GoalStyle } from '#contracts/settings/goal-overlay.ts'
import { element } from '../element.ts'

const PIECES = 24
const RISE = 70
const FLIGHT_MS = 900
const LASTS_MS = 1000

/** Not a rule with variables: the browser would keep a style of its own for each piece, long after the burst. */
function fly(piece: HTMLElement, angle: number, distance: number): void {
  const [x, y] = [Math.cos(angle) * distance, Math.sin(angle) * distance - RISE]
  const easing = 'ease-out'
  piece.animate(
    [
      { transform: `translate(0, 0) rotate(${angle}rad) scale(1)`, easing },
      { offset: 0.55, opacity: 1, easing },
      { opacity: 0, transform: `translate(${x}px, ${y}px) rotate(calc(${angle}rad + 260deg)) scale(0.8)` },
    ],
    { duration: FLIGHT_MS, fill: 'forwards' },
  )
}

/** One burst from the middle of a positioned element. */
export function burstConfetti(host: HTMLElement, style: GoalStyle): void {
  if (style.preset === 'arc' && matchMedia('(prefers-reduced-motion: reduce)').matches) return
  const colors = [style.barGradA, style.barGradB, style.barGradC]
  const layer = element('div', 'zgo-confetti')
  host.append(layer)
  for (let index = 0; index < PIECES; index++) {
    const angle = (2 * Math.PI * index) / PIECES
    const distance = 90 + Math.floor(Math.random() * 121)
    const piece = element('i')
    piece.style.background = colors[index % colors.length]!
    layer.append(piece)
    fly(piece, angle, distance)
  }
  setTimeout(() => layer.remove(), LASTS_MS)
}
