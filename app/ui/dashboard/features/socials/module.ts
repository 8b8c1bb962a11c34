import type { DashboardModule } from '../../frame/module.ts'
import { socialsSettings, takeStored } from './editing.ts'
import { socialsCard } from './overlay-card.tsx'
import { SocialsEditor } from './socials-editor.tsx'

export const socials: DashboardModule = {
  cards: [socialsCard],
  sections: [{ place: 'chattools/socials', View: SocialsEditor }],
  settings: [socialsSettings],
  events: { 'overlay-config-update': ({ socialsOverlay }) => socialsOverlay && takeStored(socialsOverlay) },
}
