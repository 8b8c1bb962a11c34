import { element } from '../shared/element.ts'

const SPARKLE_COUNT = 14
const DOT_COUNT = 6

/** Seeded, so that the stars stand in the same places at every load. */
function createDraw(seed: number): () => number {
  let state = seed
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return (state % 10000) / 10000
  }
}

function glowOf(draw: number): number {
  if (draw < 0.34) return 1
  return draw < 0.67 ? 2 : 3
}

export function drawSparkles(): HTMLElement[] {
  const draw = createDraw(41)
  return Array.from({ length: SPARKLE_COUNT }, () => {
    const sparkle = element('i', 'sparkle')
    Object.assign(sparkle.style, {
      left: `${draw() * 380}px`,
      top: `${draw() * 400}px`,
      width: `${4 + draw() * 10}px`,
      animationDelay: `${draw() * 4}s`,
      animationDuration: `${2 + draw() * 2.5}s`,
      color: `rgb(var(--glow-${glowOf(draw())}))`,
    })
    return sparkle
  })
}

export function drawDots(): HTMLElement[] {
  return Array.from({ length: DOT_COUNT }, (_, index) => {
    const dot = element('i', 'dot')
    dot.style.transform = `rotate(${(index * 360) / DOT_COUNT}deg) translateX(115px)`
    return dot
  })
}
