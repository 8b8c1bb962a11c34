import type { DashboardModule } from '../../frame/module.ts'
import { libraryHooks } from './library.ts'
import { SoundLibraryPanel } from './sound-library.tsx'

export const soundLibrary: DashboardModule = {
  sections: [{ place: 'chattools/sounds', order: 10, View: SoundLibraryPanel }],
  settings: [libraryHooks],
}
