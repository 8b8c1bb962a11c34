import { element } from '../shared/element.ts'
import type { Look } from './look.ts'

/** Seeded, so that the show has the very stars that the preview had. */
function seededRand(seed: number): () => number {
  let state = seed || 1
  return () => {
    state = (state * 1664525 + 1013904223) % 2 ** 32
    return (state % 10000) / 10000
  }
}

function colorOf(draw: number, palette: Look['palette']): string {
  if (draw < 0.34) return palette.glow1
  return draw < 0.67 ? palette.glow2 : palette.glow3
}

export function initSparkles(layer: HTMLElement, { layout, palette, sparkleCount, speed }: Look): void {
  const draw = seededRand(layout.seed)
  const sparkles = Array.from({ length: sparkleCount }, () => {
    const x = draw() * layout.width
    const y = draw() * layout.height
    const size = 4 + draw() * 10
    const sparkle = element('i', 'sparkle')
    Object.assign(sparkle.style, {
      // The source ends where the cluster does, and would cut a star in half.
      left: `${Math.min(x, layout.width - size)}px`,
      top: `${Math.min(y, layout.height - size)}px`,
      width: `${size}px`,
      height: `${size}px`,
      animationDelay: `${(draw() * 4) / speed}s`,
      animationDuration: `${(2 + draw() * 2.5) / speed}s`,
      color: colorOf(draw(), palette),
    })
    return sparkle
  })
  layer.replaceChildren(...sparkles)
}
