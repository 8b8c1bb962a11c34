/*
 * Remembers when a rule last played, for everyone and for a single viewer, and names the cooldown
 * that still blocks it. The engine asks block first and stamps only once a play is queued, so a
 * refused play uses up no cooldown.
 */
import { remember } from '#contracts/recent-table.ts'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'

/** A viewer without a key is never limited as a viewer. */
export function createCooldowns(monotonicNow: () => number) {
  const globalStamps = new Map<string, number>()
  const viewerStamps = new Map<string, number>()
  // With 10 seconds and a stamp at 5000, a play at 14999 is blocked and one at 15000 passes.
  const runs = (stamp: number | undefined, seconds: number) =>
    stamp !== undefined && monotonicNow() - stamp < seconds * 1000

  return {
    block({ id, limits }: SoundAlertRule, viewer: string) {
      if (runs(globalStamps.get(id), limits.globalCooldownSec)) return 'cooldown_global'
      if (runs(viewerStamps.get(`${id}|${viewer}`), limits.viewerCooldownSec)) return 'cooldown_viewer'
      return null
    },

    stamp({ id, limits }: SoundAlertRule, viewer: string): void {
      if (limits.globalCooldownSec > 0) remember(globalStamps, id, monotonicNow())
      if (limits.viewerCooldownSec > 0 && viewer) remember(viewerStamps, `${id}|${viewer}`, monotonicNow())
    },
  }
}
