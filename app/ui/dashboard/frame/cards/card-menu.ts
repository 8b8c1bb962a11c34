import type { PlacementOverlayId } from '#contracts/features/placement.ts'
import { ask } from '../../../shared/local-server.ts'
import type { OwnTest, SimulateResult } from '../simulate/catalog.ts'
import type { SimulateOptions } from '../simulate/simulate-dialog.tsx'
import type { CardMenu, CardState, OverlayCard } from './card.ts'

const DEMO_TEXTS: SimulateOptions = {
  hint: 'Pick one. It is sent like a real event to your live overlay. The preview on this card is a demo, so it will not change.',
  afterSend: ({ label }, _answer, seconds) => ({
    tone: 'is-good',
    text: `${label} was sent for real to your live overlay. The preview on this card is a demo, so it does not change. The numbers go back in ${seconds} seconds. A sound that plays cannot be taken back.`,
  }),
}

/** Who tries an overlay that is off looks for it in vain. */
export const turnOnFirst = (name: string): SimulateResult => ({
  tone: 'is-warn',
  text: `Turn on ${name} first.`,
})

function placementTest(name: string, overlayId: PlacementOverlayId, isOn: boolean): OwnTest {
  return {
    icon: '📐',
    label: 'Show where it sits',
    hint: 'An outline shows for a few seconds',
    async run() {
      if (!isOn) return turnOnFirst(name)
      await ask('POST /overlays/placement-test', { overlayId })
      return {
        tone: 'is-good',
        text: `An outline shows on ${name} for a few seconds, unless something else shows there.`,
      }
    },
  }
}

export function simulateOptions(
  { name, toggle }: OverlayCard,
  menu: CardMenu,
  state: CardState,
): SimulateOptions {
  const { demoPreview, placement, extras, tooltip, ...options } = menu
  const isOn = toggle?.read(state.settings) ?? true
  return {
    title: `What do you want to try on ${name}?`,
    ...(demoPreview && DEMO_TEXTS),
    ...options,
    beforeSend: async event => (isOn ? options.beforeSend?.(event) : turnOnFirst(name)),
    extras: [...(extras?.(state) ?? []), ...(placement ? [placementTest(name, placement, isOn)] : [])],
  }
}
