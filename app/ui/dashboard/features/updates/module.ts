import type { DashboardModule } from '../../frame/module.ts'
import { UpdatePill } from './update-pill.tsx'

export const updates: DashboardModule = { sections: [{ place: 'top-bar', order: -1, View: UpdatePill }] }
