import type { DashboardModule } from '../../frame/module.ts'
import { OverlaysPanel } from './overlays.tsx'

export const overlays: DashboardModule = { panels: { overlays: OverlaysPanel } }
