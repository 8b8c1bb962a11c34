import type { DashboardModule } from '../../frame/module.ts'
import { CustomCommands } from './custom-commands.tsx'
import { editor } from './editor.ts'

export const customCommands: DashboardModule = {
  sections: [{ place: 'chattools/commands', View: CustomCommands }],
  settings: [editor],
}
