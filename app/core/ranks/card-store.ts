import { join } from 'node:path'
import type { RankCard } from '#contracts/features/ranks.ts'
import { isSamePlayer, playerKey } from '#contracts/ranks/player.ts'
import { isRecord, type JsonRecord } from '#contracts/readers.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { STREAMER_CARD_MODES } from '#contracts/settings/streamer-card.ts'
import type { Broadcast } from '#contracts/socket-events.ts'
import { createStateFile } from '../files/state-file.ts'
import { DATA_DIR, DATA_ROOT } from '../paths.ts'
import { isRating, readCard } from './read-card.ts'

/** Of all modes of some twenty players. */
const MAX_PEAKS = 200

interface CardStoreDeps {
  readSettings(): Pick<Settings, 'streamerCard'>
  broadcast: Broadcast
  path?: string
  wallNow?(): number
}

export type RankCards = ReturnType<typeof createRankCards>

/** The last rank card. Peaks are kept beside it, so that a look at another account or a new season loses none. */
export function createRankCards(deps: CardStoreDeps) {
  const { readSettings, broadcast, wallNow = Date.now } = deps
  const file = createStateFile(deps.path ?? join(DATA_ROOT || DATA_DIR, 'rank-card.json'))
  let kept: { card?: RankCard; peaks: JsonRecord } | undefined

  function load() {
    if (kept) return kept
    const stored = file.read()
    const peaks = isRecord(stored) && isRecord(stored.peaks) ? stored.peaks : {}
    kept = { card: readCard(stored, wallNow()), peaks }
    return kept
  }

  return {
    getCard(): RankCard | null {
      const { card } = load()
      return card && isSamePlayer(card.lookup, readSettings().streamerCard.lookup) ? card : null
    },

    /** Undefined for what is no card. Throws when it can't be saved, and then the last one stays. */
    publish(given: unknown): RankCard | undefined {
      const card = readCard(given, wallNow())
      if (!card) return undefined
      const newestLast = new Map(Object.entries(load().peaks))
      for (const mode of STREAMER_CARD_MODES) {
        const rank = card.modes[mode]
        if (!rank) continue
        const key = `${mode}:${playerKey(card.lookup)}`
        const known = newestLast.get(key)
        if (isRating(known)) rank.peak = Math.max(rank.peak, known)
        newestLast.delete(key)
        newestLast.set(key, rank.peak)
      }
      const peaks = Object.fromEntries([...newestLast].slice(-MAX_PEAKS))
      file.write({ ...card, peaks })
      kept = { card, peaks }
      broadcast('streamer-card-update', card)
      return card
    },
  }
}
