import type { DashboardModule } from '../../frame/module.ts'
import { FollowThanks, fillForm } from './follow-thanks.tsx'

export const followThanks: DashboardModule = {
  sections: [{ place: 'chattools/follow', View: FollowThanks }],
  settings: [{ applySettings: settings => fillForm(settings.followThanks) }],
}
