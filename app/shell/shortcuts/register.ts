import type { Engines } from '../../server/engines.ts'
import { app, globalShortcut } from '../desktop/index.ts'
import { createCounterShortcuts } from './counter-shortcuts.ts'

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
export function registerShortcuts({ settings, counters }: Pick<Engines, 'settings' | 'counters'>): void {
  const common = { shortcuts: globalShortcut, getSettings: settings.getSettings }
  keepRegistered(counters, createCounterShortcuts({ ...common, counters }))
  app.on('will-quit', counters.flush)
}
