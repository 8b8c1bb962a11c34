import type { ComponentChildren } from 'preact'
import { SKINS } from '#contracts/ranks/card-looks.ts'
import { STREAMER_CARD_SKINS, type StreamerCardSkin } from '#contracts/settings/streamer-card.ts'
import type { Preset } from '../../shared/controls/preset-field.tsx'

const PLATE = { x: 7, y: 9, width: 86, height: 32 }

/** What tells each skin from the others. The fill is its background, `currentColor` its accent. */
const PLATES: Record<StreamerCardSkin, ComponentChildren> = {
  classic: <rect {...PLATE} rx="4" stroke="currentColor" stroke-width="1.5" />,
  sleek: (
    <>
      <rect {...PLATE} rx="8" stroke="#ffffff55" />
      <path d="M24 41H76" stroke="currentColor" stroke-width="1.5" />
    </>
  ),
  neon: (
    <>
      <rect {...PLATE} rx="7" stroke="currentColor" stroke-width="4" />
      <rect {...PLATE} rx="7" stroke="#ffffff" />
    </>
  ),
  pro: (
    <>
      <rect {...PLATE} rx="1" />
      <path d="M7 9H34V39H93V41H7Z" fill="currentColor" />
    </>
  ),
  esports: (
    <>
      <path d="M11 9H96L90 41H5Z" stroke="#ffffff33" />
      <path d="M9 9H13L7 41H3ZM74 16H92L89 34H71Z" fill="currentColor" />
    </>
  ),
  simple: <rect x="21" y="13" width="72" height="24" rx="3" stroke="#ffffff33" />,
  zintra: (
    <>
      <rect {...PLATE} rx="10" stroke="#ec4899" stroke-width="2" />
      <path d="M50 9H17A10 10 0 0 0 7 19V31A10 10 0 0 0 17 41H50" stroke="#22d3ee" stroke-width="2" />
    </>
  ),
  foil: (
    <>
      <rect {...PLATE} rx="3" stroke="currentColor" stroke-width="2" />
      <path d="M34 10H50L38 40H22Z" fill="#4dffc344" />
      <path d="M50 10H66L54 40H38Z" fill="#4db2ff44" />
      <path d="M66 10H82L70 40H54Z" fill="#ff5ca844" />
    </>
  ),
  boost: (
    <>
      <path d="M7 9H79A16 16 0 0 1 79 41H7Z" stroke="#ffb02055" />
      <path d="M73 34A11 11 0 1 1 87 34" stroke="currentColor" stroke-width="2.5" />
    </>
  ),
  arcade: <rect {...PLATE} stroke="currentColor" stroke-width="3" stroke-dasharray="5 2" />,
}

function preset(skin: StreamerCardSkin): Preset {
  const { label, accent, background } = SKINS[skin]
  const picture = (
    <g fill={background} style={{ color: accent }}>
      {PLATES[skin]}
      <circle cx="21" cy="25" r="6.5" stroke="#b57bff" stroke-width="3" fill="#e6d3ff" />
      <path d="M38 21H62M38 29H55M77 25H84" stroke="#9a93ad" stroke-width="4" stroke-linecap="round" />
    </g>
  )
  return { label, picture }
}

export const SKIN_PRESETS = Object.fromEntries(
  STREAMER_CARD_SKINS.map(skin => [skin, preset(skin)]),
) as Record<StreamerCardSkin, Preset>
