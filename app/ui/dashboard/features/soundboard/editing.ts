import type { SoundLibraryEntry } from '#contracts/settings/sound-library.ts'
import { SOUNDBOARD_DEFAULT_VOLUME, type SoundboardPad } from '#contracts/settings/soundboard.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import type { SettingsHooks } from '../../frame/module.ts'
import { createDashboardAutosave } from '../../frame/saving/autosave.ts'
import { refreshLibrary, soundLibrary, uploadFile } from '../sound-library/library.ts'
import { preloadSounds } from './player.ts'
import { requestSync } from './shortcut-sync.ts'
import { board, boardError, capture, padAt, savedPads, saveFailed, selected, statuses } from './state.ts'

const autosave = createDashboardAutosave({
  read: () => board.value,
  async persist(soundboard) {
    await ask('POST /settings', { soundboard })
    savedPads.value = soundboard.pads
    saveFailed.value = false
  },
  accepted() {
    boardError.value = ''
    requestSync()
  },
  failed(error) {
    saveFailed.value = true
    boardError.value = reasonOf(error, 'Save failed')
    requestSync()
  },
})

export const countPadsWith = (soundId: string) =>
  board.value.pads.filter(pad => pad?.soundId === soundId).length

function putPad(index: number, pad: SoundboardPad | null): void {
  board.value = { ...board.value, pads: board.value.pads.with(index, pad) }
}

/** A change that the core process has to hear of, so it is saved at once. */
function commitPad(index: number, pad: SoundboardPad | null): void {
  putPad(index, pad)
  statuses.value = statuses.value.map((status, at) => (at === index ? undefined : status))
  preloadSounds()
  void autosave.edit(true)
}

export function setSound(index: number, soundId: string | null): void {
  const rest = padAt(index) ?? { label: '', shortcut: null, volume: SOUNDBOARD_DEFAULT_VOLUME }
  commitPad(index, soundId ? { ...rest, soundId } : null)
}

export function setShortcut(index: number, shortcut: string | null): void {
  const pad = padAt(index)
  if (pad) commitPad(index, { ...pad, shortcut })
}

export function adjustPad(index: number, change: Partial<Pick<SoundboardPad, 'label' | 'volume'>>): void {
  const pad = padAt(index)
  if (!pad) return
  putPad(index, { ...pad, ...change })
  void autosave.edit()
}

export function setShortcutsEnabled(shortcutsEnabled: boolean): void {
  board.value = { ...board.value, shortcutsEnabled }
  void autosave.edit(true)
}

export async function uploadToPad(index: number, file: File): Promise<void> {
  boardError.value = ''
  try {
    setSound(index, (await uploadFile(file)).id)
    await autosave.flush()
    await refreshLibrary()
    toast('Sound uploaded', 'success')
  } catch (error) {
    boardError.value = reasonOf(error, 'Upload failed')
  }
}

function afterLoad(): void {
  if (selected.value !== null && !padAt(selected.value)) capture.value = null
  preloadSounds()
  requestSync()
}

let lastLibrary: readonly SoundLibraryEntry[] = []

/** The server has emptied these pads already, so this is no edit. */
function pruneDeletedSounds(library: readonly SoundLibraryEntry[]): void {
  const deleted = new Set(lastLibrary.map(sound => sound.id))
  for (const sound of library) deleted.delete(sound.id)
  lastLibrary = library
  if (!savedPads.value) return
  const prune = (pad: SoundboardPad | null) => (pad && deleted.has(pad.soundId) ? null : pad)
  board.value = { ...board.value, pads: board.value.pads.map(prune) }
  savedPads.value = savedPads.value.map(prune)
  afterLoad()
}

soundLibrary.subscribe(pruneDeletedSounds)

export const boardHooks: SettingsHooks = {
  prepareForSettingsReload: autosave.prepareForSettingsReload,
  flushAutosave: autosave.flush,
  applySettings({ soundboard }, { expectedRevision }) {
    if (!autosave.canHydrate(expectedRevision)) return
    board.value = soundboard
    savedPads.value = soundboard.pads
    saveFailed.value = false
    afterLoad()
  },
  /** Features share the system's keys: one that was set free may be a pad's now. */
  applyUpdate(update) {
    if (update.timerOverlay || update.counterOverlay || update.winLossOverlay) requestSync()
  },
}
