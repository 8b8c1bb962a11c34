export interface SoundLibraryEntry {
  id: string
  name: string
  source: SoundSource
  /** Below the data root, with forward slashes. */
  localPath: string
  createdAt: string
}

export const SOUND_SOURCES = ['upload', 'myinstants'] as const
export type SoundSource = (typeof SOUND_SOURCES)[number]

export const soundLibraryDefaults: SoundLibraryEntry[] = []
