import { type WinLossLook, winLossOverlayDefaults } from '#contracts/settings/win-loss-overlay.ts'
import type { Preset } from '../../../shared/controls/preset-field.tsx'
import { TILE, Words } from './shapes.tsx'

const { winColor: GREEN, lossColor: RED } = winLossOverlayDefaults

const SIDES = [
  { x: 27, color: GREEN, name: 'WINS', score: '8' },
  { x: 73, color: RED, name: 'LOSSES', score: '5' },
]

const BAR_BLOCKS = [
  { x: 8, width: 12, fill: '#4a3b6e' },
  { x: 21, width: 24, fill: GREEN },
  { x: 46, width: 8, fill: TILE },
  { x: 55, width: 24, fill: RED },
  { x: 80, width: 12, fill: '#4a3b6e' },
]

const FLIP_TILES = [
  { x: 17, digit: '0', color: GREEN },
  { x: 37, digit: '8', color: GREEN },
  { x: 63, digit: '0', color: RED },
  { x: 83, digit: '5', color: RED },
]

export const WIN_LOSS_LOOKS: Record<WinLossLook['preset'], Preset> = {
  'simple-wl': {
    label: 'Simple',
    picture: SIDES.map(({ x, color, name, score }) => (
      <g key={name}>
        <Words x={x} y={19} size={10} fill={color}>
          {name}
        </Words>
        <Words x={x} y={42} size={32}>
          {score}
        </Words>
      </g>
    )),
  },
  twin: {
    label: 'Twin cards',
    picture: SIDES.map(({ x, color, score }) => (
      <g key={score}>
        <rect
          x={x - 18}
          y="13"
          width="36"
          height="44"
          rx="8"
          fill={color}
          fill-opacity="0.18"
          stroke={color}
          stroke-width="1.5"
        />
        <Words x={x} y={35} size={28}>
          {score}
        </Words>
      </g>
    )),
  },
  form: {
    label: 'Recent results',
    picture: (
      <>
        <Words y={26} size={26}>
          8 - 5
        </Words>
        {[GREEN, RED, GREEN, GREEN, GREEN].map((color, place) => (
          <circle key={place} cx={22 + place * 14} cy="51" r="5" fill={color} />
        ))}
      </>
    ),
  },
  flame: {
    label: 'Streak flame',
    picture: (
      <>
        <path
          d="M49 6c7 4 9 9 8 14 2-1 3-3 3-5 5 6 6 22-10 22-13 0-15-13-7-20 3-3 6-6 6-11Z"
          fill="#ff7a3d"
        />
        <path d="M50 21c7 6 8 14 0 14s-6-8 0-14Z" fill="var(--z-gold)" />
        <Words y={52} size={26}>
          4
        </Words>
      </>
    ),
  },
  esports: {
    label: 'Esports bar',
    picture: (
      <>
        {BAR_BLOCKS.map(({ x, width, fill }) => (
          <path key={x} d={`M${x + 3} 22h${width}l-6 26h-${width}Z`} fill={fill} />
        ))}
        <Words x={33} y={35} size={20} fill="var(--z-night)">
          8
        </Words>
        <Words x={67} y={35} size={20} fill="var(--z-night)">
          5
        </Words>
      </>
    ),
  },
  flip: {
    label: 'Flip board',
    picture: (
      <>
        {FLIP_TILES.map(({ x, digit, color }) => (
          <g key={x}>
            <rect x={x - 9} y="19" width="18" height="32" rx="3.5" fill={TILE} />
            <Words x={x} y={35} size={23} fill={color}>
              {digit}
            </Words>
          </g>
        ))}
        <path d="M6 35h88" stroke="var(--z-night-raised)" stroke-width="1.2" />
      </>
    ),
  },
}
