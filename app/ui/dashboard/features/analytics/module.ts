import type { DashboardModule } from '../../frame/module.ts'
import { AnalyticsPanel } from './panel.tsx'

export const analytics: DashboardModule = { panels: { analytics: AnalyticsPanel } }
