import { choice } from '../readers.ts'
import type { CommandAccess } from './command-access.ts'

export interface BossOverlaySettings {
  enabled: boolean
  title: string
  /** The page knows `candy`, `arcade` and `neon`, and draws any other as `candy`. */
  theme: string
  position: string
  /** A character's id, or `auto` for a different one each time. */
  character: string
  /** Of the first level; later ones grow from it. */
  maxHp: number
  /** Likes of one viewer that make a hit. */
  likeThreshold: number
  giftMultiplierEnabled: boolean
  showTopContributors: boolean
  /** Part of the file format, but a hit's damage is drawn and gifts raise the multiplier by tiers. */
  hitDamage: number
  multiplierAmount: number
  /** 0 to 1. */
  soundVolume: number
  /** `start` also covers skipping a level and asking for the state of play. */
  commands: { start: CommandAccess; stop: CommandAccess }
}

export const bossOverlayDefaults: BossOverlaySettings = {
  enabled: true,
  title: 'Nebula Core',
  theme: 'esports',
  position: 'center',
  character: 'auto',
  maxHp: 120,
  likeThreshold: 50,
  giftMultiplierEnabled: true,
  showTopContributors: true,
  hitDamage: 25,
  multiplierAmount: 2,
  soundVolume: 0.15,
  commands: { start: { allowedRoles: ['mods'] }, stop: { allowedRoles: ['mods'] } },
}

export function bossTheme(stored: unknown) {
  return choice(stored, ['candy', 'arcade', 'neon'], 'candy')
}
