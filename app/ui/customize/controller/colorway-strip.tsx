import { useEffect, useRef } from 'preact/hooks'
import { COLORWAY_NAMES, type ColorwayName } from '#contracts/settings/controller-overlay.ts'

const COLORWAY_SWATCH_COLORS: Record<ColorwayName, string> = {
  zintra: 'linear-gradient(135deg, hsl(312,78%,74%) 0%, hsl(196,88%,60%) 55%, hsl(75,96%,62%) 100%)',
  white: 'hsl(0,0%,100%)',
  red: 'hsl(2,78%,48%)',
  green: 'hsl(134,66%,40%)',
  purple: 'hsl(274,72%,48%)',
  yellow: 'hsl(50,86%,60%)',
  brown: 'hsl(26,44%,34%)',
  black: 'hsl(220,8%,16%)',
  blue: 'hsl(214,74%,46%)',
  orange: 'hsl(26,82%,50%)',
  pink: 'hsl(334,80%,62%)',
  teal: 'hsl(180,66%,42%)',
  saffron: '#e7ff42',
}

interface ColorwayStripProps {
  value: ColorwayName
  onChange(name: ColorwayName): void
}

export function ColorwayStrip({ value, onChange }: ColorwayStripProps) {
  const strip = useRef<HTMLDivElement>(null)
  // Not scrollIntoView, which would move the panel too.
  useEffect(() => {
    const row = strip.current!
    const room = row.getBoundingClientRect()
    const swatch = row.querySelector('[aria-pressed="true"]')!.getBoundingClientRect()
    row.scrollLeft += Math.max(0, swatch.right - room.right) + Math.min(0, swatch.left - room.left)
  }, [value])

  return (
    <div class="colorway-strip" ref={strip}>
      {COLORWAY_NAMES.map(name => {
        const label = name.charAt(0).toUpperCase() + name.slice(1)
        return (
          <button
            type="button"
            key={name}
            title={label}
            aria-pressed={name === value}
            onClick={() => onChange(name)}
          >
            <i style={{ background: COLORWAY_SWATCH_COLORS[name] }} />
            {label}
          </button>
        )
      })}
    </div>
  )
}
