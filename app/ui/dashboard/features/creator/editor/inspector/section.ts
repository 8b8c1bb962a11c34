import type { CreatorLayer } from '#contracts/features/creator.ts'
import type { LayerPart } from '../layer-stack.ts'

/** What the inspector hands to the section for a type of layer. */
export interface SectionProps {
  layer: CreatorLayer
  updateDeep<Part extends LayerPart>(part: Part, patch: CreatorLayer[Part]): void
  /** Those that the design's event fills in. */
  eventTokens: readonly string[]
}
