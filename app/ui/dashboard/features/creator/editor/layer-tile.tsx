import type { LayerType } from '#contracts/features/creator.ts'
import { Glyph } from '../../../../shared/controls/glyph.tsx'
import { LAYER_KINDS } from './layer-tables.ts'

export function LayerTile({ type }: { type: LayerType }) {
  const { tint, icon } = LAYER_KINDS[type]
  return (
    <span class={`tile ${tint}`}>
      <Glyph name={icon} />
    </span>
  )
}
