import './top-bar.css'
import { Button } from '../../../../shared/controls/button.tsx'
import { Glyph } from '../../../../shared/controls/glyph.tsx'
import { Slider } from '../../../../shared/controls/slider.tsx'
import { TriggerWarning } from '../trigger/trigger-warning.tsx'
import type { Draft } from './draft.ts'
import { isEditable } from './layer-tables.ts'
import { TriggerBar } from './trigger-bar.tsx'

const MAX_MARKS = 4

function SaveState({ draft }: { draft: Draft }) {
  if (!draft.isStored.value) return <span class="pill">Draft</span>
  return draft.isEdited.value ? (
    <span class="pill edited">Unsaved changes</span>
  ) : (
    <span class="pill saved">Saved</span>
  )
}

function Duration({ draft: { duration, stack } }: { draft: Draft }) {
  const marked = stack.layers.value
    .filter(layer => isEditable(layer) && layer.type !== 'audio')
    .slice(0, MAX_MARKS)
  function setDuration(seconds: number) {
    duration.value = seconds
  }
  return (
    <div class="duration">
      <Slider
        label="Display for"
        min={1}
        max={15}
        step={0.5}
        format={seconds => `${seconds.toFixed(1)}s`}
        value={duration.value}
        onChange={setDuration}
      />
      {marked.map((layer, index) => (
        <i key={layer.id} style={{ '--index': index }} />
      ))}
    </div>
  )
}

interface TopBarProps {
  draft: Draft
  playing: boolean
  onTest(): void
  onBack(): void
}

export function TopBar({ draft, playing, onTest, onBack }: TopBarProps) {
  const hasLayers = draft.stack.layers.value.some(layer => isEditable(layer) && layer.visible !== false)
  return (
    <header class="editor-bar">
      <div class="editor-title">
        <button type="button" class="editor-back" title="Return to My Overlays" onClick={onBack}>
          <Glyph name="back" />
          <span class="hint">My overlays ›</span>
          <b dir="auto">{draft.name.value}</b>
        </button>
        <SaveState draft={draft} />
        <Duration draft={draft} />
        <Button
          kind="tinted"
          class="editor-test"
          icon={playing ? 'pause' : 'play'}
          title={hasLayers ? undefined : 'Add a layer first'}
          disabled={!hasLayers}
          onClick={onTest}
        >
          {playing ? 'Playing…' : 'Test'}
        </Button>
      </div>
      <TriggerBar
        trigger={draft.trigger.value}
        onChange={trigger => {
          draft.trigger.value = trigger
        }}
      />
      <TriggerWarning trigger={draft.trigger.value} />
    </header>
  )
}
