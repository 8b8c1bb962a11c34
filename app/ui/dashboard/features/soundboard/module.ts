import type { DashboardModule } from '../../frame/module.ts'
import { followLibrary } from '../sound-library/library.ts'
import { boardHooks, countPadsWith } from './editing.ts'
import { SoundboardPanel } from './soundboard.tsx'

export const soundboard: DashboardModule = {
  sections: [{ place: 'chattools/soundboard', View: SoundboardPanel }],
  settings: [followLibrary(boardHooks, 'pad', countPadsWith)],
}
