import type { PadShortcutStatus } from '#contracts/features/soundboard.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { SOUNDBOARD_PAD_COUNT, type SoundboardPad } from '#contracts/settings/soundboard.ts'
import type { ShortcutStatus } from '#contracts/shortcut-status.ts'
import type { Clock } from '#core/clock.ts'
import { confirmedPress } from './press-rules.ts'
import type { HotkeyOwner } from './registrations.ts'

interface SoundboardShortcutsOptions {
  getSettings(): Pick<Settings, 'soundboard' | 'soundLibrary'>
  pushPad(index: number): void
  clock?: Clock
}

type PadHotkey = `pad${number}`

interface SoundboardShortcuts extends HotkeyOwner<PadHotkey> {
  /** Pads sound in the dashboard, so their keys are held only for as long as it wants them. */
  turn(isOn: boolean): void
  /** Of all pads, paused while another key is being captured. */
  statuses(isPaused: boolean): PadShortcutStatus[]
}

export function createSoundboardShortcuts({
  getSettings,
  pushPad,
  clock,
}: SoundboardShortcutsOptions): SoundboardShortcuts {
  // A second press stops the pad, so a held key's repeat must never pass for one.
  const rules = Array.from({ length: SOUNDBOARD_PAD_COUNT }, (_, index) =>
    confirmedPress(() => pushPad(index), clock),
  )
  let isWanted = false
  let fared: Partial<Record<PadHotkey, ShortcutStatus>> = {}

  const hasSound = ({ soundId }: SoundboardPad) => getSettings().soundLibrary.some(({ id }) => id === soundId)

  return {
    turn(isOn) {
      isWanted = isOn
    },

    // The dashboard asks for its keys after each change.
    onConfigure() {},

    readHotkeys() {
      const { pads, shortcutsEnabled } = getSettings().soundboard
      if (!isWanted) return []
      return rules.flatMap((rule, index) => {
        const pad = pads[index]
        if (!pad?.shortcut || !hasSound(pad)) return []
        return { id: `pad${index}` as const, accelerator: pad.shortcut, enabled: shortcutsEnabled, rule }
      })
    },

    setStatus(statuses) {
      fared = statuses
    },

    statuses(isPaused) {
      const { pads, shortcutsEnabled } = getSettings().soundboard
      return rules.map((_, index) => {
        const pad = pads[index]
        if (!pad) return 'empty'
        if (!pad.shortcut) return 'none'
        if (!hasSound(pad)) return 'missing'
        if (!shortcutsEnabled) return 'off'
        return (!isPaused && fared[`pad${index}`]) || 'paused'
      })
    },
  }
}
