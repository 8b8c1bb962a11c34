import './panel.css'
import { keyLabel, triggerLabel } from '#contracts/features/interactions.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { jumpTo } from '../../frame/jump-to.ts'
import { InteractionForm } from './form.tsx'
import { OutputBar } from './output-bar.tsx'
import { saveSwitch, wanted } from './saving.ts'
import { confirmed, form, isLoaded, pending, pickInteraction } from './state.ts'

function InteractionList() {
  const { interactions } = confirmed.value
  if (!isLoaded.value) return <EmptyState state="loading" title="Loading interactions..." />
  if (interactions.length === 0) {
    return (
      <p class="keys-none soft">
        No simulated keystrokes yet. Example: Jump triggers Space from a Donut gift.
      </p>
    )
  }
  return (
    <div class="keys-list">
      {interactions.map(saved => (
        <button
          type="button"
          key={saved.id}
          aria-pressed={saved.id === form.value.id}
          onClick={() => pickInteraction(saved)}
        >
          <b dir="auto" title={saved.name}>
            {saved.name}
          </b>
          <span dir="auto" class="soft">
            {triggerLabel(saved.trigger)}
          </span>
          <span class="row">
            <span class="pill" data-on={saved.enabled}>
              {saved.enabled ? 'On' : 'Off'}
            </span>
            <span class="pill">{keyLabel(saved.action.key)}</span>
            <span class="hint">{saved.cooldownSeconds}s cooldown</span>
          </span>
        </button>
      ))}
    </div>
  )
}

const toShowcase = () =>
  jumpTo({
    panel: 'overlays',
    card: 'ov-interaction-showcase-card',
    focus: 'ov-interaction-showcase-stream-tools-btn',
  })

const saveEnabled = (enabled: boolean) =>
  saveSwitch({ enabled }, enabled ? 'Interactions enabled' : 'Interactions disabled')

export function KeystrokesPanel() {
  return (
    <section id="simulated-keystrokes-card" class="keystrokes card stack">
      <header class="row">
        <h2 class="keys-lead">Simulated Keystrokes</h2>
        <Button id="si-overlay-shortcut" kind="quiet" onClick={toShowcase}>
          View Overlay
          <Glyph name="forward" />
        </Button>
        <div title="Enabled interactions can show in the Interaction Showcase.">
          <Switch
            label="Enabled"
            value={wanted.value.enabled ?? confirmed.value.enabled}
            disabled={pending.value > 0 || !isLoaded.value}
            onChange={saveEnabled}
          />
        </div>
        <Button kind="tinted" once icon="add" onClick={() => pickInteraction()}>
          Add Interaction
        </Button>
      </header>
      <OutputBar />
      <div class="keys-editor">
        <InteractionList />
        <InteractionForm />
      </div>
    </section>
  )
}
