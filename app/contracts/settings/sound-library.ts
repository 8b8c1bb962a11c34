import { choice, isRecord, nullableString } from '../readers.ts'
import { type DropOptions, readOrDrop, refuse, validationError } from './validation-error.ts'

export interface SoundLibraryEntry {
  id: string
  name: string
  source: SoundSource
  /** Below the data root, with forward slashes. */
  localPath: string
  createdAt: string
}

const SOUND_SOURCES = ['upload', 'myinstants'] as const
export type SoundSource = (typeof SOUND_SOURCES)[number]

export const soundLibraryDefaults: SoundLibraryEntry[] = []

/** For sections that play sounds of the library. */
export interface SoundUserOptions extends DropOptions {
  /** Those there are: what plays any other loses it. Null: nothing is known about any sound. */
  soundIds?: ReadonlySet<string> | null
}

export function normalizeSoundLibrary(value: unknown, { onDropped }: DropOptions = {}): SoundLibraryEntry[] {
  if (!Array.isArray(value)) {
    refuse('soundLibrary must be an array.', onDropped)
    return []
  }
  const ids = new Set<string>()
  return value.flatMap(
    (entry, index) => readOrDrop(() => normalizeSoundLibraryEntry(entry, index, ids), onDropped) ?? [],
  )
}

/** `ids` holds those of the entries before it. */
function normalizeSoundLibraryEntry(entry: unknown, index: number, ids: Set<string>): SoundLibraryEntry {
  const label = `soundLibrary ${index + 1}`
  if (!isRecord(entry)) throw validationError(`${label} must be an object.`)
  const id = nullableString(entry.id, 120)
  if (!id) throw validationError(`${label} must include an id.`)
  const name = nullableString(entry.name, 120)
  if (!name) throw validationError(`${label} must include a name.`)
  const source = choice(nullableString(entry.source), SOUND_SOURCES, null)
  if (!source) throw validationError(`${label} has an invalid source.`)
  const localPath = nullableString(entry.localPath, 260)
  if (!localPath) throw validationError(`${label} must include a localPath.`)
  if (ids.has(id)) throw validationError(`Duplicate soundLibrary id: ${id}`)
  ids.add(id)
  return {
    id,
    name,
    source,
    localPath,
    createdAt: nullableString(entry.createdAt, 40) ?? new Date().toISOString(),
  }
}
