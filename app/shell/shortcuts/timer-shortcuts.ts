import type { TimerAction } from '../../contracts/features/timer.ts'
import { normalizeTimerOverlayConfig } from '../../contracts/settings/timer-overlay.ts'
import type { Clock } from '../../core/clock.ts'
import type { Engines } from '../../server/engines.ts'
import { type PressRule, reactivePress, togglePress } from './press-rules.ts'
import { createRegistrations, type ShortcutFacility } from './registrations.ts'

const ACTIONS: readonly TimerAction[] = ['startPause', 'add', 'remove']

/** Holds the timer's hotkeys, following every save of its settings, until the answer is called. */
export function registerTimerShortcuts(
  shortcuts: ShortcutFacility,
  { timer, settings }: Pick<Engines, 'timer' | 'settings'>,
  clock?: Clock,
): () => void {
  const registrations = createRegistrations(shortcuts)
  const readKeys = () => normalizeTimerOverlayConfig(settings.getSettings().timerOverlay).shortcuts
  const step = (sign: 1 | -1) => () => timer.addTime(sign * readKeys().stepMinutes * 60)
  const rules: Record<TimerAction, PressRule> = {
    startPause: togglePress(() => (timer.getState().running ? timer.pause() : timer.start()), clock),
    add: reactivePress(step(1), step(-1), clock),
    remove: reactivePress(step(-1), step(1), clock),
  }

  function sync(): void {
    const status = registrations.sync(() => {
      const keys = readKeys()
      return ACTIONS.map(id => ({ id, accelerator: keys[id], enabled: keys.enabled, rule: rules[id] }))
    })
    timer.setShortcutStatus(status)
  }

  const stopFollowing = timer.onConfigure(sync)
  sync()
  return () => {
    stopFollowing()
    registrations.release()
  }
}
