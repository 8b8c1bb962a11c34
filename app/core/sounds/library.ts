import { randomBytes } from 'node:crypto'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve, sep } from 'node:path'
import { normalizeSoundAlerts } from '#contracts/settings/sound-alerts.ts'
import { SOUND_EVENT_KEYS } from '#contracts/settings/sound-events.ts'
import type { SoundLibraryEntry, SoundSource } from '#contracts/settings/sound-library.ts'
import { normalizeSoundboard } from '#contracts/settings/soundboard.ts'
import { DATA_DIR } from '../paths.ts'
import type { SettingsStore } from '../settings/store.ts'
import { capName, fileBase } from './sound-name.ts'

const LOCAL_PREFIX = 'data/sounds/'
export const SOUNDS_DIR = join(DATA_DIR, 'sounds')

interface NewSound {
  bytes: Buffer
  name: string
  source: SoundSource
  extension: string
}

interface SoundLibraryOptions {
  settings: Pick<SettingsStore, 'getSettings' | 'updateSettings'>
  wallNow?(): number
}

/** Settings can be edited by hand, so an entry may name any file. Only those in our folder count. */
export function absolutePathFromLocalPath(localPath: string): string | undefined {
  const relative = localPath.replaceAll('\\', '/')
  const path = resolve(dirname(DATA_DIR), relative)
  return relative.startsWith(LOCAL_PREFIX) && path.startsWith(resolve(SOUNDS_DIR) + sep) ? path : undefined
}

/** Every change is synchronous from reading the settings to writing them, so two can't lose each other's entry. */
export function createSoundLibrary({ settings, wallNow = Date.now }: SoundLibraryOptions) {
  function saveSoundBuffer({ bytes, name, source, extension }: NewSound): SoundLibraryEntry {
    const time = wallNow()
    const id = `sound_${time}_${randomBytes(6).toString('hex')}`
    const fileName = `${id}-${fileBase(name)}${extension}`
    const path = join(SOUNDS_DIR, fileName)
    const sound = {
      id,
      name: capName(name, 'Sound'),
      source,
      localPath: LOCAL_PREFIX + fileName,
      createdAt: new Date(time).toISOString(),
    }
    mkdirSync(SOUNDS_DIR, { recursive: true })
    try {
      writeFileSync(path, bytes, { flag: 'wx' })
      settings.updateSettings({ soundLibrary: [...settings.getSettings().soundLibrary, sound] })
    } catch (error) {
      // Nothing would ever list or delete a file that has no entry.
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') rmSync(path, { force: true })
      throw error
    }
    return sound
  }

  /** The entry and all that plays it, in one write. */
  function forget(id: string): void {
    const current = settings.getSettings()
    const soundLibrary = current.soundLibrary.filter(sound => sound.id !== id)
    const soundIds = new Set(soundLibrary.map(sound => sound.id))
    const soundEvents = structuredClone(current.soundEvents)
    for (const key of SOUND_EVENT_KEYS) {
      if (soundEvents.events[key].soundId === id) soundEvents.events[key].soundId = null
    }
    settings.updateSettings({
      soundLibrary,
      soundEvents,
      soundAlerts: normalizeSoundAlerts(current.soundAlerts, { soundIds }),
      soundboard: normalizeSoundboard(current.soundboard, { soundIds }),
    })
  }

  /** False when the file would not go; nothing has changed then. */
  function remove({ id, localPath }: SoundLibraryEntry): boolean {
    const path = absolutePathFromLocalPath(localPath)
    try {
      if (path) rmSync(path, { force: true })
    } catch (error) {
      console.warn(`[sounds] Could not delete a file: ${(error as Error).message}`)
      return false
    }
    forget(id)
    return true
  }

  const find = (id: string) => settings.getSettings().soundLibrary.find(sound => sound.id === id)

  return { saveSoundBuffer, find, remove }
}
