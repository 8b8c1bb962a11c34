import { signal } from '@preact/signals'
import type { PadShortcutStatus } from '#contracts/features/soundboard.ts'
import { normalizeSoundboard, type SoundboardPad } from '#contracts/settings/soundboard.ts'
import { findSound } from '../sound-library/library.ts'

/** With the edits so far. */
export const board = signal(normalizeSoundboard({}))
/** As the server last took it. Null until it is loaded: a board built on nothing would replace the stored one. */
export const savedPads = signal<(SoundboardPad | null)[] | null>(null)
export const saveFailed = signal(false)
export const boardError = signal('')
/** Unknown for a pad that has changed since the core process last answered. */
export const statuses = signal<(PadShortcutStatus | undefined)[]>([])
export const selected = signal<number | null>(null)
/** While the selected pad waits for a key; with the reason why the last one was refused. */
export const capture = signal<{ refusal?: string } | null>(null)

export const padAt = (index: number): SoundboardPad | null => board.value.pads[index] ?? null

export const padName = (pad: SoundboardPad): string =>
  pad.label || findSound(pad.soundId)?.name || 'Untitled sound'
