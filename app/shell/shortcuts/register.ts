import { app, globalShortcut } from '#desktop/index.ts'
import type { Engines } from '#server/engines.ts'
import { createCounterShortcuts } from './counter-shortcuts.ts'
import { createTimerShortcuts } from './timer-shortcuts.ts'

interface Hotkeys {
  sync(): unknown
  release(): void
}

/** From now until we quit, and anew whenever the engine's settings are saved. */
function keepRegistered(engine: { onConfigure(listener: () => void): unknown }, hotkeys: Hotkeys): void {
  engine.onConfigure(hotkeys.sync)
  app.on('will-quit', hotkeys.release)
  hotkeys.sync()
}

/** Of two features with the same key, the first gets it. */
export function registerShortcuts({
  settings,
  timer,
  counters,
}: Pick<Engines, 'settings' | 'timer' | 'counters'>): void {
  const common = { shortcuts: globalShortcut, getSettings: settings.getSettings }
  keepRegistered(timer, createTimerShortcuts({ ...common, timer }))
  keepRegistered(counters, createCounterShortcuts({ ...common, counters }))
  app.on('will-quit', counters.close)
}
