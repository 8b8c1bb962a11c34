import type { Rank } from '../features/ranks.ts'
import type { RankGame } from '../settings/follow-reveal.ts'

/** `file` names the emblem, where the name in lower case and without spaces doesn't. */
type Tier = readonly [name: string, color: string, file?: string]

const BRONZE: Tier = ['Bronze', '#d98c4f']
const SILVER: Tier = ['Silver', '#c3ccd9']
const GOLD: Tier = ['Gold', '#ffc83d']
const PLATINUM: Tier = ['Platinum', '#6fe3dc']
const DIAMOND: Tier = ['Diamond', '#5aa9ff']
const IRIDESCENT: Tier = ['Iridescent', '#e59bff']
const USUAL = [BRONZE, SILVER, GOLD, PLATINUM, DIAMOND]

/** Lowest first. Every colour can be read as text on a dark plate. */
const TIERS: Record<RankGame, readonly Tier[]> = {
  rl: [
    ...USUAL,
    ['Champion', '#b57bff'],
    ['Grand Champion', '#ff5c7a'],
    ['Supersonic Legend', '#f3dcff', 'ssl'],
  ],
  apex: [...USUAL, ['Master', '#b57bff'], ['Apex Predator', '#ff5a4f', 'predator']],
  valorant: [
    ['Iron', '#9299a6'],
    ...USUAL,
    ['Ascendant', '#4ade80'],
    ['Immortal', '#ff5c7a'],
    ['Radiant', '#ffeda3'],
  ],
  cod: [...USUAL, ['Crimson', '#ff5566'], IRIDESCENT, ['Top 250', '#ffe27a']],
  dbd: [['Ash', '#a39e9b'], BRONZE, SILVER, GOLD, IRIDESCENT],
  fortnite: [...USUAL, ['Elite', '#8fe06a'], ['Champion', '#ff8a3d'], ['Unreal', '#c48bff']],
  marvel: [
    ...USUAL,
    ['Grandmaster', '#b57bff'],
    ['Celestial', '#ff9a4d'],
    ['Eternity', '#ff73c6'],
    ['One Above All', '#fff0b8'],
  ],
  r6: [
    ['Copper', '#e0705a'],
    BRONZE,
    SILVER,
    GOLD,
    PLATINUM,
    ['Emerald', '#4ade80'],
    DIAMOND,
    ['Champion', '#ff66b3'],
  ],
}

/** The rank systems in the order in which they are offered. */
export const followRankSystems: Record<RankGame, { label: string; subtitle: string; icon: string }> = {
  rl: { label: 'Rocket League', subtitle: 'Bronze -> SSL', icon: '/ranks/rl/ssl.webp' },
  apex: { label: 'Apex Legends', subtitle: 'Bronze -> Predator', icon: '/ranks/apex/predator.webp' },
  valorant: { label: 'Valorant', subtitle: 'Iron -> Radiant', icon: '/ranks/valorant/radiant.png' },
  cod: { label: 'Call of Duty', subtitle: 'Bronze -> Top 250', icon: '/ranks/cod/iridescent.png' },
  dbd: { label: 'Dead by Daylight', subtitle: 'Ash -> Iridescent', icon: '/ranks/dbd/iridescent.webp' },
  fortnite: { label: 'Fortnite', subtitle: 'Bronze -> Unreal', icon: '/ranks/fortnite/unreal.png' },
  marvel: {
    label: 'Marvel Rivals',
    subtitle: 'Bronze -> One Above All',
    icon: '/ranks/marvel/oneaboveall.png',
  },
  r6: { label: 'Rainbow 6', subtitle: 'Copper -> Champion', icon: '/ranks/r6/champion.png' },
}

export const UNRANKED = { name: 'Unranked', icon: '/ranks/rl/unranked.svg', color: '#a9a3b8' }

/** Lowest first, and the higher the rarer. */
export function ranksOf(game: RankGame): Rank[] {
  return TIERS[game].map(([name, color, file = name.toLowerCase().replaceAll(' ', '')], index, tiers) => ({
    name,
    icon: `/ranks/${game}/${file}.svg`,
    color,
    weight: tiers.length - index,
  }))
}

/** `chance` is from 0 to below 1. */
export function pickRank(game: RankGame, chance: number): Rank {
  const lots = ranksOf(game).flatMap(rank => Array<Rank>(rank.weight).fill(rank))
  return lots[Math.floor(chance * lots.length)]!
}

/** The emblem and colour of a rank on the card, such as "Diamond II". */
export function tierOfCardRank(rank: string): Omit<Rank, 'weight'> {
  return ranksOf('rl').find(({ name }) => rank.toLowerCase().startsWith(name.toLowerCase())) ?? UNRANKED
}
