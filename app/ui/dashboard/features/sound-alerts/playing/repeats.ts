import type { GiftPayload } from '#contracts/engagement.ts'
import { remember } from '#contracts/recent-table.ts'
import { comparableId, normalizeName } from './names.ts'

const DUPLICATE_WINDOW_MS = 1500
const COMBO_WINDOW_MS = 30_000

/** One viewer's streak of one gift. Its tables are by rule id. */
export interface GiftCombo {
  cumulative: number
  touched: number
  /** Cooldowns are asked once a combo: it sounds to its end, or not at all. */
  gates: Map<string, 'allowed' | 'blocked'>
  plays: Map<string, number>
  capLogged: boolean
}

/** Tells what is new in an event from what was delivered or counted before. */
export function createRepeats(monotonicNow: () => number) {
  const recentEvents = new Map<string, number>()
  const combos = new Map<string, GiftCombo>()

  function seenRecently(key: string): boolean {
    const last = recentEvents.get(key)
    remember(recentEvents, key, monotonicNow())
    return last !== undefined && monotonicNow() - last < DUPLICATE_WINDOW_MS
  }

  /** The combo that a gift belongs to and how many gifts it adds; nothing for a duplicate. */
  function advanceCombo({ user, gift, repeatCount, isFinal }: GiftPayload) {
    const giftKey = gift.id || normalizeName(gift.name)
    if (!giftKey) return undefined
    const key = `${comparableId(user)}|${giftKey}`
    const known = combos.get(key)
    const goesOn =
      known && monotonicNow() - known.touched <= COMBO_WINDOW_MS && repeatCount >= known.cumulative
    // Two single gifts in a row look alike, and both count.
    const isStandalone = isFinal && !goesOn
    // Before anything changes: an older step that comes twice would restart the combo and play it all again.
    if (!isStandalone && seenRecently(`${key}|${repeatCount}|${isFinal}`)) return undefined

    const combo: GiftCombo = goesOn
      ? known
      : { cumulative: 0, touched: 0, gates: new Map(), plays: new Map(), capLogged: false }
    const added = repeatCount - combo.cumulative
    combo.cumulative = repeatCount
    combo.touched = monotonicNow()
    if (isFinal) combos.delete(key)
    else remember(combos, key, combo)
    return { combo, added }
  }

  return { seenRecently, advanceCombo, endCombos: () => combos.clear() }
}
