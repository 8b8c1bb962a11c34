import './inspector.css'
import type { FunctionComponent } from 'preact'
import { type CreatorLayer, type LayerType, MAX_NAME_LENGTH } from '#contracts/features/creator.ts'
import { readNumber } from '#contracts/readers.ts'
import { IconButton } from '../../../../../shared/controls/button.tsx'
import { Glyph } from '../../../../../shared/controls/glyph.tsx'
import { Select } from '../../../../../shared/controls/select.tsx'
import { Slider } from '../../../../../shared/controls/slider.tsx'
import { TextField } from '../../../../../shared/controls/text-field.tsx'
import type { LayerStack } from '../layer-stack.ts'
import { ANIMATIONS, ANIMATIONS_OUT, LAYER_KINDS } from '../layer-tables.ts'
import { LayerTile } from '../layer-tile.tsx'
import { AudioInspector } from './audio.tsx'
import { BackgroundInspector } from './background.tsx'
import { ImageInspector, PictureShape } from './image.tsx'
import type { SectionProps } from './section.ts'
import { TextInspector } from './text.tsx'

const SECTIONS: Partial<Record<LayerType, FunctionComponent<SectionProps>>> = {
  image: ImageInspector,
  gif: ImageInspector,
  avatar: PictureShape,
  giftImage: PictureShape,
  text: TextInspector,
  audio: AudioInspector,
  background: BackgroundInspector,
}

const BOX_SLIDERS = [
  ['x', 0],
  ['y', 0],
  ['w', 1],
  ['h', 1],
] as const

function PlaceAndMotion({
  layer,
  update,
}: {
  layer: CreatorLayer
  update(patch: Partial<CreatorLayer>): void
}) {
  return (
    <>
      <section>
        <h3>Position & size</h3>
        {BOX_SLIDERS.map(([key, min]) => (
          <Slider
            key={key}
            label={key.toUpperCase()}
            min={min}
            max={100}
            step={0.5}
            format={percent => `${percent.toFixed(1)}%`}
            value={readNumber(layer[key]) ?? min}
            onChange={percent => update({ [key]: percent })}
          />
        ))}
      </section>
      <section>
        <h3>Animation</h3>
        <Select
          label="IN"
          options={ANIMATIONS}
          value={layer.animIn ?? 'fade-in'}
          onChange={animIn => update({ animIn })}
        />
        <Select
          label="OUT"
          options={ANIMATIONS_OUT}
          value={layer.animOut ?? 'fade-out'}
          onChange={animOut => update({ animOut })}
        />
      </section>
    </>
  )
}

function NothingSelected() {
  return (
    <aside class="inspector" aria-label="Inspector">
      <header>
        <span class="tile t-none">
          <Glyph name="text" />
        </span>
        <h3>Nothing selected</h3>
        <p class="hint">Pick a layer to edit its properties</p>
      </header>
      <p class="inspector-body soft">
        Inspector controls appear here once you tap a layer on the canvas or in the layers panel.
      </p>
    </aside>
  )
}

export function Inspector({ stack, eventTokens }: { stack: LayerStack; eventTokens: readonly string[] }) {
  const layer = stack.selected.value
  if (!layer) return <NothingSelected />
  const Section = SECTIONS[layer.type]
  const update = (patch: Partial<CreatorLayer>) => stack.enter(layer.id, patch)
  return (
    <aside class="inspector" aria-label="Inspector">
      <header>
        <LayerTile type={layer.type} />
        <h3 dir="auto">{layer.name || 'Layer'}</h3>
        <p class="hint">{LAYER_KINDS[layer.type].title}</p>
        <IconButton
          kind="quiet"
          once
          icon="remove"
          label="Delete layer"
          onClick={() => stack.remove(layer.id)}
        />
      </header>
      <div key={layer.type} class="inspector-body stack">
        <TextField
          label="Layer name"
          maxLength={MAX_NAME_LENGTH}
          value={layer.name ?? ''}
          onChange={name => update({ name })}
        />
        {Section && (
          <Section
            layer={layer}
            eventTokens={eventTokens}
            updateDeep={(part, patch) => stack.changePart(layer.id, part, patch)}
          />
        )}
        {layer.type !== 'audio' && <PlaceAndMotion layer={layer} update={update} />}
      </div>
    </aside>
  )
}
