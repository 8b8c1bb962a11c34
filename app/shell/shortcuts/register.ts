import { app, type BrowserWindow, globalShortcut } from '#desktop/index.ts'
import type { Engines } from '#server/engines.ts'
import { createCounterShortcuts } from './counter-shortcuts.ts'
import { createTimerShortcuts } from './timer-shortcuts.ts'

interface Hotkeys {
  sync(): unknown
  release(): void
}

/** From now until we quit, and anew whenever the engine's settings are saved. */
function keepRegistered(engine: { onConfigure(listener: () => void): unknown }, hotkeys: Hotkeys): Hotkeys {
  engine.onConfigure(hotkeys.sync)
  app.on('will-quit', hotkeys.release)
  hotkeys.sync()
  return hotkeys
}

export type LendKeys = ReturnType<typeof registerShortcuts>

/**
 * Of two features with the same key, the first gets it. Answers what lends all keys to a window that waits for one,
 * until it has it or is gone.
 */
export function registerShortcuts({
  settings,
  timer,
  counters,
}: Pick<Engines, 'settings' | 'timer' | 'counters'>) {
  const common = { shortcuts: globalShortcut, getSettings: settings.getSettings }
  const all = [
    keepRegistered(timer, createTimerShortcuts({ ...common, timer })),
    keepRegistered(counters, createCounterShortcuts({ ...common, counters })),
  ]
  app.on('will-quit', counters.close)

  function takeBack(): void {
    for (const { sync } of all) sync()
  }
  return function lend(borrower: BrowserWindow, isListening: boolean): void {
    borrower.off('closed', takeBack)
    if (isListening) {
      borrower.on('closed', takeBack)
      for (const { release } of all) release()
    } else takeBack()
  }
}
