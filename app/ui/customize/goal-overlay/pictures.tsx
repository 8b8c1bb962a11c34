import type { GoalStyle } from '#contracts/settings/goal-overlay.ts'
import type { Preset } from '../../shared/controls/preset-field.tsx'
import { LILAC, PINK, TILE, WHITE, Words } from '../tables/pictures/shapes.tsx'

function Bar({ from, to, y, thickness }: Record<'from' | 'to' | 'y' | 'thickness', number>) {
  return (
    <g stroke-width={thickness} stroke-linecap="round">
      <path d={`M${from} ${y}H${to}`} stroke={WHITE} stroke-opacity="0.22" />
      <path d={`M${from} ${y}h${(to - from) * 0.62}`} stroke={PINK} />
    </g>
  )
}

const PANEL = { fill: TILE, stroke: LILAC, 'stroke-opacity': 0.6 }
const ARC = { d: 'M31.6 53.4A24 24 0 1 1 68.4 53.4', fill: 'none', 'stroke-width': 7, pathLength: 100 }

export const PRESETS: Record<GoalStyle['preset'], Preset> = {
  frost: {
    label: 'Glass',
    picture: (
      <>
        <rect x="6" y="15" width="88" height="40" rx="9" {...PANEL} />
        <Words x={29} y={29} size={13}>
          Goal
        </Words>
        <Words x={75} y={29} size={13}>
          318
        </Words>
        <Bar from={18} to={82} y={44} thickness={7} />
      </>
    ),
  },
  pill: {
    label: 'Capsule',
    picture: (
      <>
        <rect x="4" y="19" width="92" height="32" rx="16" {...PANEL} />
        <circle cx="20" cy="35" r="10" fill="none" stroke={PINK} stroke-width="3" />
        <Words x={20} y={35} size={11}>
          %
        </Words>
        <Words x={51} y={31} size={10}>
          GOAL
        </Words>
        <Bar from={39} to={85} y={42} thickness={4} />
      </>
    ),
  },
  bar: {
    label: 'Simple',
    picture: (
      <>
        <Words x={28} y={31} size={14}>
          GOAL
        </Words>
        <Words x={79} y={31} size={14}>
          318
        </Words>
        <Bar from={10} to={90} y={45} thickness={3.5} />
      </>
    ),
  },
  arc: {
    label: 'Bubble Arc',
    picture: (
      <g stroke-linecap="round">
        <circle cx="50" cy="38" r="17" fill={TILE} />
        <path {...ARC} stroke={WHITE} stroke-opacity="0.22" />
        <path {...ARC} stroke={PINK} stroke-dasharray="62 100" />
        <Words y={38} size={13}>
          62%
        </Words>
      </g>
    ),
  },
}
