import type { PlacementOverlayId } from '../../../../../contracts/features/placement.ts'
import { ask } from '../../../shared/local-server.ts'
import type { OwnTest } from '../simulate/catalog.ts'
import type { SimulateOptions } from '../simulate/simulate-dialog.tsx'
import type { CardMenu, CardState } from './card.ts'

const DEMO_TEXTS: SimulateOptions = {
  hint: 'Pick one. It is sent like a real event to your live overlay. The preview on this card is a demo, so it will not change.',
  afterSend: ({ label }, _answer, seconds) => ({
    tone: 'is-good',
    text: `${label} was sent for real to your live overlay. The preview on this card is a demo, so it does not change. The numbers go back in ${seconds} seconds. A sound that plays cannot be taken back.`,
  }),
}

function placementTest(name: string, overlayId: PlacementOverlayId): OwnTest {
  return {
    icon: '📐',
    label: 'Show where it sits',
    hint: 'An outline shows for a few seconds',
    async run() {
      await ask('POST /overlays/placement-test', { overlayId })
      return { tone: 'is-good', text: `An outline shows on ${name} for a few seconds.` }
    },
  }
}

export function simulateOptions(name: string, menu: CardMenu, state: CardState): SimulateOptions {
  const { demoPreview, placement, extras, tooltip, ...options } = menu
  return {
    title: `What do you want to try on ${name}?`,
    ...(demoPreview && DEMO_TEXTS),
    ...options,
    extras: [...(extras?.(state) ?? []), ...(placement ? [placementTest(name, placement)] : [])],
  }
}
