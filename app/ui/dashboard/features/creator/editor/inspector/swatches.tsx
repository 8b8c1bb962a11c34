import { Group } from './group.tsx'

export interface Swatch {
  name: string
  color: string
  color2?: string
}

/**
 * Any CSS colour as `#rrggbb`, the only form that a colour input takes; empty for what is none. It is painted, since
 * a computed style keeps the notation that it was given.
 */
export function toHex(color: string | undefined): string {
  if (!color || !CSS.supports('color', color)) return ''
  const pixel = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
  pixel.fillStyle = color
  pixel.fillRect(0, 0, 1, 1)
  const channels = [...pixel.getImageData(0, 0, 1, 1).data.slice(0, 3)]
  return `#${channels.map(channel => channel.toString(16).padStart(2, '0')).join('')}`
}

interface SwatchesProps {
  swatches: readonly Swatch[]
  value: string | undefined
  /** Where the free choice starts without a value. */
  fallback: string
  onPick(colors: Omit<Swatch, 'name'>): void
}

export function Swatches({ swatches, value, fallback, onPick }: SwatchesProps) {
  const isOwn = Boolean(value) && swatches.every(swatch => swatch.color !== value)
  return (
    <Group label="Color">
      <div class="swatches">
        {swatches.map(({ name, ...colors }) => (
          <button
            type="button"
            key={name}
            title={name}
            aria-label={name}
            aria-pressed={colors.color === value}
            style={{
              background: `linear-gradient(140deg, ${colors.color}, ${colors.color2 ?? colors.color}) border-box`,
            }}
            onClick={() => onPick(colors)}
          />
        ))}
        <input
          type="color"
          title="Pick any color"
          aria-label="Pick any color"
          data-picked={isOwn || undefined}
          value={toHex(value) || fallback}
          onInput={event => onPick({ color: event.currentTarget.value })}
        />
      </div>
    </Group>
  )
}
