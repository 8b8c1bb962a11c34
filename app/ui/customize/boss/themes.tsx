import type { Preset } from '../../shared/controls/preset-field.tsx'

interface Colors {
  card: string
  outline: string
  hp: string
  accent: string
  radius: number
}

/** The head of the overlay: a title, the level and the health bar. */
function theme(label: string, { card, outline, hp, accent, radius }: Colors): Preset {
  const edge = { stroke: outline, 'stroke-width': 2.5 }
  const picture = (
    <>
      <rect x="11" y="18" width="44" height="7" rx={radius / 2} fill="#ffffff" />
      <rect x="71" y="11" width="18" height="17" rx={radius / 1.5} fill={accent} {...edge} />
      <rect x="9" y="35" width="82" height="22" rx={radius} fill={card} {...edge} />
      <rect x="14" y="40" width="72" height="12" rx={radius / 1.6} fill="#1a1033" />
      <rect x="14" y="40" width="50" height="12" rx={radius / 1.6} fill={hp} />
    </>
  )
  return { label, picture }
}

export const THEMES = {
  candy: theme('Candy', {
    card: '#ffffff',
    outline: '#3a1a5a',
    hp: '#ff4f7e',
    accent: '#ff3da5',
    radius: 10,
  }),
  arcade: theme('Arcade', {
    card: '#fff4d6',
    outline: '#1a1033',
    hp: '#db3737',
    accent: '#ff1744',
    radius: 2,
  }),
  neon: theme('Neon', { card: '#140a2d', outline: '#00e5ff', hp: '#ff2d95', accent: '#ff2d95', radius: 7 }),
}
