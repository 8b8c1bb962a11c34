import type { HslColor } from '../../../../contracts/settings/controller-overlay.ts'
import { Slider } from '../../shared/controls/slider.tsx'

export const PERCENT = { min: 0, max: 100, format: (value: number) => `${Math.round(value)}%` }

const LightnessLegend = () => (
  <>
    <span>
      <i class="slider-swatch" style={{ background: 'black' }} />
      Black
    </span>
    <span>True Color</span>
    <span>
      White
      <i class="slider-swatch" style={{ background: 'white' }} />
    </span>
  </>
)

interface ColorSlidersProps {
  /** Whose colour it is, for screen readers. */
  owner: string
  color: HslColor
  onChange(change: Partial<HslColor>): void
}

export function ColorSliders({ owner, color, onChange }: ColorSlidersProps) {
  const field = (label: string, name: keyof HslColor) => ({
    label,
    spokenLabel: `${owner}: ${label}`,
    value: color[name],
    onChange: (value: number) => onChange({ [name]: value }),
  })
  const swatch = `hsl(${color.hue} ${color.saturation}% ${color.lightness}%)`
  return (
    <>
      <div class="columns">
        <Slider {...field('Color', 'hue')} min={0} max={359} unit="°" swatch={swatch} />
        <Slider {...field('Saturation', 'saturation')} {...PERCENT} />
      </div>
      <Slider {...field('Lightness', 'lightness')} {...PERCENT} legend={<LightnessLegend />} />
    </>
  )
}
