import type { CounterLook } from '#contracts/settings/counter-overlay.ts'
import type { Preset } from '../../../shared/controls/preset-field.tsx'
import { Disc, DottedRing, LILAC, PINK, TILE, WHITE, Words } from './shapes.tsx'

const seven = (
  <Words y={35} size={26}>
    7
  </Words>
)

export const COUNTER_LOOKS: Record<CounterLook['preset'], Preset> = {
  simple: {
    label: 'Simple',
    picture: (
      <>
        <Words y={16} size={9} spacing={1.5} fill={LILAC}>
          COUNTER
        </Words>
        <Words y={42} size={40}>
          7
        </Words>
      </>
    ),
  },
  halo: {
    label: 'Halo',
    picture: (
      <>
        <DottedRing y={35} radius={28} />
        <Disc y={35} radius={21} />
        {seven}
      </>
    ),
  },
  odometer: {
    label: 'Odometer',
    picture: ['0', '0', '7'].map((digit, place) => (
      <g key={place} transform={`translate(${23 + place * 27} 35)`}>
        <rect x="-11.5" y="-18" width="23" height="36" rx="6" fill={TILE} stroke={PINK} stroke-width="1.5" />
        <Words x={0} y={0} size={24}>
          {digit}
        </Words>
      </g>
    )),
  },
  bubble: {
    label: 'Bubble pop',
    picture: (
      <>
        <g fill="none" stroke={LILAC} stroke-width="1.5">
          <circle cx="50" cy="35" r="24" fill="var(--z-violet)" fill-opacity="0.45" />
          <circle cx="82" cy="19" r="5.5" />
          <circle cx="18" cy="51" r="3.5" />
        </g>
        <ellipse
          cx="38"
          cy="21"
          rx="5.5"
          ry="2.6"
          transform="rotate(-40 38 21)"
          fill={WHITE}
          opacity="0.85"
        />
        {seven}
      </>
    ),
  },
  tally: {
    label: 'Tally marks',
    picture: (
      <g stroke-width="3.5" stroke-linecap="round">
        <path d="m21 19 1 32m9-33v33m10-32-1 33m10-34 1 33m21-32-1 32m11-33v33" stroke={WHITE} />
        <path d="m14 46 44-22" stroke={PINK} />
      </g>
    ),
  },
  goal: {
    label: 'Goal ring',
    picture: (
      <>
        <g fill="none" stroke-width="6" stroke-linecap="round" transform="rotate(-90 50 35)">
          <circle cx="50" cy="35" r="24" stroke={WHITE} opacity="0.16" />
          <circle cx="50" cy="35" r="24" stroke={PINK} pathLength="3" stroke-dasharray="2 3" />
        </g>
        {seven}
      </>
    ),
  },
}
