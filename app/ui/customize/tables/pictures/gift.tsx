import giftBox from '#overlay/shared/art/gift-box.svg'
import { DottedRing, LILAC, TILE, WHITE } from './shapes.tsx'

const GOLD = 'var(--z-gold)'

/** Stands for a line of text. */
function Bar({
  x = 50,
  y,
  width,
  height,
  fill,
}: {
  x?: number
  y: number
  width: number
  height: number
  fill: string
}) {
  return (
    <rect x={x - width / 2} y={y - height / 2} width={width} height={height} rx={height / 2} fill={fill} />
  )
}

function Gift({ radius }: { radius: number }) {
  const half = radius * 1.2
  return <image href={giftBox} x={50 - half} y={29 - half} width={2 * half} height={2 * half} />
}

const coinAndAmount = (
  <>
    <circle cx="40" cy="60" r="3" fill={GOLD} />
    <Bar x={54} y={60} width={17} height={4} fill={GOLD} />
  </>
)

export const GIFT_PRESETS = {
  a: {
    label: 'Simple',
    picture: (
      <>
        <Bar y={11} width={40} height={3.5} fill={WHITE} />
        <Gift radius={10.5} />
        <Bar y={48} width={30} height={2.5} fill={LILAC} />
        <Bar y={58} width={22} height={5} fill={GOLD} />
      </>
    ),
  },
  b: {
    label: 'Tagged',
    picture: (
      <>
        <Bar y={8} width={46} height={5.5} fill={WHITE} />
        <Gift radius={13.5} />
        <Bar y={48.5} width={32} height={3.5} fill={LILAC} />
        <rect x="32" y="54" width="36" height="12" rx="6" fill={TILE} stroke={LILAC} stroke-width="0.8" />
        {coinAndAmount}
      </>
    ),
  },
  c: {
    label: 'Halo',
    picture: (
      <>
        <Bar y={7} width={42} height={4} fill={WHITE} />
        <DottedRing y={29} radius={16} />
        <Gift radius={10.5} />
        <Bar y={51} width={32} height={3.5} fill={LILAC} />
        {coinAndAmount}
      </>
    ),
  },
}
