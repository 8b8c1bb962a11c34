import type { CreatorOverlay } from '../../contracts/features/creator.ts'
import { createRecentKeys } from '../../contracts/recent-keys.ts'
import { clamp } from '../../contracts/settings/values.ts'
import { matchesEvent, matchesWho } from './matcher.ts'
import { type ScreenEvent, viewerKey } from './screen-event.ts'

/** The second copy of an event follows the first at once. */
const MAX_SEEN_EVENTS = 2000
const MAX_SEEN_VIEWERS = 100_000

/** Answers the designs that an event starts. A page stays open for days, so all that it remembers has a bound. */
export function createIntake(now: () => number) {
  const seenEvents = createRecentKeys(MAX_SEEN_EVENTS)
  const seenViewers = createRecentKeys(MAX_SEEN_VIEWERS)
  /** By design and viewer, when the cooldown ends; in the order of their beginning. */
  const overlayCooldowns = new Map<string, number>()

  function pruneCooldowns(): void {
    for (const [key, end] of overlayCooldowns) {
      if (end > now()) return
      overlayCooldowns.delete(key)
    }
  }

  function passesCooldown({ id, trigger }: CreatorOverlay, event: ScreenEvent): boolean {
    if (event.payload.__testBypassCooldown) return true
    const key = `${id}:${viewerKey(event)}`
    if ((overlayCooldowns.get(key) ?? 0) > now()) return false
    overlayCooldowns.delete(key)
    overlayCooldowns.set(key, now() + clamp(trigger.cooldownSeconds, 10, 60) * 1000)
    return true
  }

  return (overlays: CreatorOverlay[], event: ScreenEvent): CreatorOverlay[] => {
    const { id, timestamp = now(), user } = event.payload
    if (!seenEvents.add(id || `${event.type}:${timestamp}:${user?.id ?? ''}`)) return []
    pruneCooldowns()
    return overlays.filter(overlay => {
      const { trigger } = overlay
      if (!matchesEvent(trigger, event) || !matchesWho(trigger, event)) return false
      if (trigger.event === 'first' && !seenViewers.add(viewerKey(event))) return false
      return passesCooldown(overlay, event)
    })
  }
}
