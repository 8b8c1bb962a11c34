import type { DashboardModule } from '../../frame/module.ts'
import { StreamToolsPanel } from './stream-tools.tsx'

export const streamTools: DashboardModule = { panels: { chattools: StreamToolsPanel } }
