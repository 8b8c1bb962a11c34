import type { DashboardModule } from '../../frame/module.ts'
import { HomePanel } from './home.tsx'

export const home: DashboardModule = { panels: { home: HomePanel } }
