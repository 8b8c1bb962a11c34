import type { DashboardModule } from '../../frame/module.ts'
import { FollowThanks, followThanksForm } from './follow-thanks.tsx'

export const followThanks: DashboardModule = {
  sections: [{ place: 'chattools/follow', View: FollowThanks }],
  settings: [followThanksForm],
}
