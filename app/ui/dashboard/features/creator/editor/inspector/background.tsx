import { ColorField } from '../../../../../shared/controls/color-field.tsx'
import { Segmented } from '../../../../../shared/controls/segmented.tsx'
import { Group } from './group.tsx'
import type { SectionProps } from './section.ts'
import { Swatches, toHex } from './swatches.tsx'

const SHAPES = { card: 'Card', pill: 'Pill', burst: 'Burst' }

const BG_PALETTES = [
  { name: 'Pink to lilac', color: 'oklch(0.92 0.08 335)', color2: 'oklch(0.82 0.11 295)' },
  { name: 'Sky to mint', color: 'oklch(0.86 0.1 230)', color2: 'oklch(0.92 0.08 165)' },
  { name: 'Lemon to peach', color: 'oklch(0.92 0.09 95)', color2: 'oklch(0.86 0.1 55)' },
  { name: 'Blush', color: 'oklch(0.95 0.06 320)', color2: 'oklch(0.95 0.06 320)' },
  { name: 'Night', color: 'oklch(0.3 0.04 295)', color2: 'oklch(0.2 0.02 295)' },
]

export function BackgroundInspector({ layer: { bg }, updateDeep }: SectionProps) {
  return (
    <>
      <Segmented
        label="Shape"
        options={SHAPES}
        value={bg?.shape ?? 'card'}
        onChange={shape => updateDeep('bg', { shape })}
      />
      <Swatches
        swatches={BG_PALETTES}
        value={bg?.color}
        fallback="#ff8db3"
        onPick={({ color, color2 = color }) => updateDeep('bg', { color, color2 })}
      />
      <Group label="Custom gradient">
        <div class="gradient-ends">
          <ColorField
            label="Start"
            value={toHex(bg?.color) || '#f7c8e1'}
            onChange={color => updateDeep('bg', { color })}
          />
          <ColorField
            label="End"
            value={toHex(bg?.color2) || '#cdb4f5'}
            onChange={color2 => updateDeep('bg', { color2 })}
          />
        </div>
      </Group>
    </>
  )
}
