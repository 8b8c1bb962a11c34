import { readNumber, textOf } from '#contracts/readers.ts'
import type { BossOverlaySettings } from '#contracts/settings/boss-overlay.ts'

const MIN_HP = 20
const HP_GROWTH = 1.1

/** For values that make no sense. A key that is merely missing has the default of the settings. */
export const DEFAULT_CONFIG = {
  title: 'Nebula Core',
  theme: 'candy',
  position: 'topRight',
  character: 'auto',
  maxHp: 100,
  likeThreshold: 20,
}

/** The section is stored as it was sent, so anything may stand in it. */
export function readBossConfig(stored: Partial<BossOverlaySettings> | null) {
  return {
    enabled: stored?.enabled !== false,
    title: textOf(stored?.title) || DEFAULT_CONFIG.title,
    theme: textOf(stored?.theme) || DEFAULT_CONFIG.theme,
    position: textOf(stored?.position) || DEFAULT_CONFIG.position,
    character: textOf(stored?.character) || DEFAULT_CONFIG.character,
    baseHp: Math.max(MIN_HP, readNumber(stored?.maxHp) || DEFAULT_CONFIG.maxHp),
    threshold: Math.max(1, readNumber(stored?.likeThreshold) || DEFAULT_CONFIG.likeThreshold),
    giftMultiplierEnabled: stored?.giftMultiplierEnabled !== false,
    showTopContributors: stored?.showTopContributors !== false,
  }
}

export function levelHp(baseHp: number, level: number): number {
  return Math.floor(baseHp * HP_GROWTH ** (level - 1))
}
