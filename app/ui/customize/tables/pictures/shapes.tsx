/** What the pictures of the presets are drawn with. */

export const WHITE = 'var(--z-on-night)'
export const PINK = '#ff6fa8'
export const LILAC = '#c9a7ff'
export const TILE = '#2e2347'

interface WordsProps {
  x?: number
  /** Of the middle of the capitals. */
  y: number
  size: number
  fill?: string
  spacing?: number
  children: string
}

export function Words({ x = 50, y, size, fill = WHITE, spacing, children }: WordsProps) {
  return (
    <text x={x} y={y + size * 0.355} font-size={size} fill={fill} letter-spacing={spacing}>
      {children}
    </text>
  )
}

export function DottedRing({ y, radius }: { y: number; radius: number }) {
  return (
    <circle
      cx="50"
      cy={y}
      r={radius}
      fill="none"
      stroke={LILAC}
      stroke-width="1.8"
      stroke-linecap="round"
      pathLength="28"
      stroke-dasharray="0 1"
    />
  )
}

export function Disc({ y, radius }: { y: number; radius: number }) {
  return <circle cx="50" cy={y} r={radius} fill={PINK} fill-opacity="0.18" stroke={PINK} stroke-width="1.8" />
}
