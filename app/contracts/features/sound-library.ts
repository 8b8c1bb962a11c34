import type { SoundLibraryEntry } from '../settings/sound-library.ts'

export const MIN_SEARCH_LENGTH = 2

export interface MyinstantsResult {
  name: string
  pageUrl: string
  mp3Url: string
}

/** Also what `POST /sounds/upload` answers. */
export interface StoredSound {
  status: 'ok'
  sound: SoundLibraryEntry
}

export interface SoundLibraryApi {
  'DELETE /sounds/:soundId': () => { status: 'ok' }
  'GET /sounds/myinstants/search': (query: { q: string }) => { results: MyinstantsResult[] }
  'POST /sounds/myinstants/apply': (body: Pick<MyinstantsResult, 'name' | 'mp3Url'>) => StoredSound
}

export const soundFilePath = (soundId: string): string => `/sounds/${encodeURIComponent(soundId)}/file`

export const withoutExtension = (fileName: string): string => fileName.replace(/\.[^./\\]+$/, '')
