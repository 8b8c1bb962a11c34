import type { CreatorLayer } from '#contracts/features/creator.ts'
import { DEMO_TOKENS } from '../shared/creator/demo-tokens.ts'
import { renderLayer } from '../shared/creator/draw-layer.ts'

const SMALLEST = 0.4
const STEP = 0.05

const heightOf = (box: Element, part: string) => box.querySelector<HTMLElement>(part)?.offsetHeight ?? 0

/**
 * A design is made with a name of ten letters, and viewers have up to thirty. A text that takes more room than its box
 * has, and than it took in the builder, would print over the next one, so it gets smaller.
 */
function fitText(box: HTMLElement, asBuilt: HTMLElement): void {
  const text = box.querySelector<HTMLElement>('.cv-text')!
  const { fontSize } = asBuilt.querySelector<HTMLElement>('.cv-text')!.style
  text.style.fontSize = fontSize
  asBuilt.style.visibility = 'hidden'
  box.after(asBuilt)
  const room = Math.max(heightOf(box, '.cv-text'), heightOf(asBuilt, 'span'))
  asBuilt.remove()
  for (let scale = 1; scale > SMALLEST && heightOf(box, 'span') > room; scale -= STEP)
    text.style.fontSize = `calc(${scale - STEP} * ${fontSize})`
}

/** For the boxes of drawn layers, once they are on the stage. */
export async function fitTexts(boxes: HTMLElement[], layers: CreatorLayer[]): Promise<void> {
  const scene = { view: 'screen', server: location.origin, tokens: DEMO_TOKENS } as const
  function fitAll(): void {
    for (const [place, layer] of layers.entries())
      if (layer.type === 'text') fitText(boxes[place]!, renderLayer(layer, scene))
  }
  fitAll()
  // The first text in a font only makes the browser load it.
  await document.fonts.ready
  fitAll()
}
