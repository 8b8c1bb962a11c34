import { showcaseInteractions } from '#contracts/features/interactions.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { Select } from '../../../shared/controls/select.tsx'
import { ask } from '../../../shared/local-server.ts'
import { type CardState, enabledOf, type OverlayCard } from '../../frame/cards/card.ts'
import { turnOnFirst } from '../../frame/cards/card-menu.ts'
import { jumpTo } from '../../frame/jump-to.ts'
import { loadedSettings } from '../../frame/saving/loaded-settings.ts'
import { type Stored, useStored } from '../../frame/saving/use-stored.ts'
import { GIFT_EVENTS, type OwnTest, type SimulateResult } from '../../frame/simulate/catalog.ts'

const NAME = 'Interaction Showcase'

const sampleCard = ({ settings }: CardState): OwnTest => ({
  icon: '🎴',
  label: 'Sample card',
  hint: 'Shows a made-up interaction card',
  async run() {
    if (!settings.interactionShowcaseOverlay.enabled) return turnOnFirst(NAME)
    await ask('POST /stream-interactions/test')
    return { tone: 'is-good', text: 'A sample card shows on the Interaction Showcase.' }
  },
})

/** The show would stay empty, whatever is sent. */
function nothingToShow(): SimulateResult | undefined {
  const section = loadedSettings.value?.streamInteractions
  if (!section || showcaseInteractions(section).length > 0) return undefined
  const text =
    'Nothing shows until Simulated Keystrokes has an interaction that is on, with "Show in Interaction Showcase" ticked.'
  return { tone: 'is-warn', text }
}

const nothingShown = (label: string): SimulateResult => ({
  tone: 'is-warn',
  text: `${NAME} stays as it is: no interaction waits for "${label}", or its cooldown isn't over yet.`,
})

const ROTATION: Stored<number> = {
  read: settings => settings.interactionShowcaseOverlay.rotateSeconds,
  patch: rotateSeconds => ({ interactionShowcaseOverlay: { rotateSeconds } }),
  saved: seconds => `Showcase rotates every ${seconds}s`,
  failed: 'Could not save rotation speed',
}

const SPEEDS = [2, 3, 4, 5, 6, 7, 8, 9, 10].map(value => ({ value, label: `${value}s` }))

function Rotation() {
  return (
    <div
      id="ov-interaction-showcase-rotate"
      title="How long each interaction shows before rotating to the next."
    >
      <Select label="Rotate every" options={SPEEDS} {...useStored(ROTATION)} />
    </div>
  )
}

function ToKeystrokes() {
  const open = () =>
    jumpTo({
      panel: 'chattools',
      tool: 'keystrokes',
      card: 'simulated-keystrokes-card',
      focus: 'si-overlay-shortcut',
    })
  return (
    <Button id="ov-interaction-showcase-stream-tools-btn" onClick={open}>
      Simulated Keystrokes
      <Glyph name="forward" />
    </Button>
  )
}

export const showcaseCard: OverlayCard = {
  id: 'interaction-showcase',
  order: 140,
  name: NAME,
  description:
    'Rotates through enabled simulated keystroke interactions and highlights each one when its trigger fires.',
  path: '/interaction-showcase',
  preview: {
    query: '?preview=1',
    shape: { width: 760, height: 360, view: { x: 95, y: 0, width: 570, height: 360 } },
  },
  toggle: enabledOf('interactionShowcaseOverlay'),
  customize: false,
  simulate: {
    lead: [...GIFT_EVENTS, 'follow', 'likes', 'share', 'subscribe'],
    extras: card => [sampleCard(card)],
    demoPreview: true,
    beforeSend: async () => nothingToShow(),
    afterSend: ({ label }, { showcased }) => (showcased > 0 ? undefined : nothingShown(label)),
  },
  Controls: Rotation,
  Actions: ToKeystrokes,
}
