import type { PadShortcutStatus } from '#contracts/features/soundboard.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { SOUNDBOARD_PAD_COUNT } from '#contracts/settings/soundboard.ts'
import type { Clock } from '#core/clock.ts'
import { confirmedPress } from './press-rules.ts'
import { createRegistrations, type Hotkey, type ShortcutFacility } from './registrations.ts'

interface SoundboardShortcutsOptions {
  shortcuts: ShortcutFacility
  getSettings(): Pick<Settings, 'soundboard' | 'soundLibrary'>
  pushPad(index: number): void
  clock?: Clock
}

export function createSoundboardShortcuts(options: SoundboardShortcutsOptions) {
  const { shortcuts, getSettings, pushPad, clock } = options
  const registrations = createRegistrations(shortcuts)
  // A second press stops the pad, so a held key's repeat must never pass for one.
  const rules = Array.from({ length: SOUNDBOARD_PAD_COUNT }, (_, index) =>
    confirmedPress(() => pushPad(index), clock),
  )

  /** Holds the keys of the saved board; none while paused, so that a key that is being captured reaches the page. */
  function sync(paused: boolean): PadShortcutStatus[] {
    const statuses = rules.map((): PadShortcutStatus => 'empty')

    function readHotkeys(): Hotkey<string>[] {
      const { soundboard, soundLibrary } = getSettings()
      return soundboard.pads.flatMap((pad, index) => {
        if (!pad) return []
        if (!pad.shortcut) statuses[index] = 'none'
        else if (!soundLibrary.some(sound => sound.id === pad.soundId)) statuses[index] = 'missing'
        else if (!soundboard.shortcutsEnabled) statuses[index] = 'off'
        else if (paused) statuses[index] = 'paused'
        else return { id: String(index), accelerator: pad.shortcut, enabled: true, rule: rules[index]! }
        return []
      })
    }

    for (const [index, status] of Object.entries(registrations.sync(readHotkeys))) {
      statuses[Number(index)] = status === 'ready' ? 'ready' : 'taken'
    }
    return statuses
  }

  return { sync, release: registrations.release }
}
