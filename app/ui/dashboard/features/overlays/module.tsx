import type { DashboardModule } from '../../frame/module.ts'
import { PanelHead } from '../../frame/panel-head.tsx'

const HOW_TO = 'Copy an address and add it as a browser source in your broadcasting software.'

/** The heads alone: the cards below them are brought by their features. */
export const overlays: DashboardModule = {
  panels: {
    overlays: () => <PanelHead title="Overlays" text={HOW_TO} />,
    goaloverlays: () => <PanelHead title="Goal Overlays" text={HOW_TO} />,
  },
}
