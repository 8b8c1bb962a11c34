import './controller.css'
import { signal } from '@preact/signals'
import { choice, textOf } from '#contracts/readers.ts'
import { CONTROLLER_TYPES, type ControllerType } from '#contracts/settings/controller-overlay.ts'
import { ControllerBasePicker } from '../../../shared/controller-base-picker.tsx'
import type { DashboardModule } from '../../frame/module.ts'
import { PanelHead } from '../../frame/panel-head.tsx'
import { type Stored, useStored } from '../../frame/saving/use-stored.ts'

const BASE: Stored<ControllerType> = {
  read: settings => choice(settings.controllerOverlay?.controllerType, CONTROLLER_TYPES, 'ps5'),
  patch: controllerType => ({ controllerOverlay: { controllerType } }),
  failed: 'Could not change the controller',
}

/** As the card's preview last told it. */
const padName = signal('')

function BaseCard() {
  return (
    <aside class="card stack controller-base" aria-label="Controller Base">
      <h2>Controller Base</h2>
      <ControllerBasePicker {...useStored(BASE)} />
    </aside>
  )
}

function PadStatus() {
  return (
    <p class={`controller-status ${padName.value ? 'is-connected' : 'soft'}`} role="status">
      {padName.value ? `● Current Gamepad: ${padName.value}` : '◌ No controller detected'}
    </p>
  )
}

export const controller: DashboardModule = {
  panels: {
    controlleroverlays: () => (
      <PanelHead
        title="Controller Overlays"
        text="Show your inputs on stream. A controller is found when one of its buttons is pressed."
      />
    ),
  },
  cards: [
    {
      id: 'controller',
      panel: 'controlleroverlays',
      order: 10,
      name: 'Controller',
      description: 'Live Controller Input Visualizer built by Zintra <3',
      path: '/controller',
      preview: {
        shape: { width: 800, height: 600 },
        label: () => !padName.value && 'Preview: connect controller for live input',
        onLoading() {
          // The pad may have gone meanwhile, and a page that finds none says nothing.
          padName.value = ''
        },
        messages: {
          'gamepad-info': ({ name }) => {
            padName.value = textOf(name)
          },
        },
      },
      Status: PadStatus,
      Beside: BaseCard,
    },
  ],
}
