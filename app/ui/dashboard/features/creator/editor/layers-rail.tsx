import './layers-rail.css'
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { type CreatorLayer, MAX_LAYERS } from '#contracts/features/creator.ts'
import { IconButton } from '../../../../shared/controls/button.tsx'
import { Glyph } from '../../../../shared/controls/glyph.tsx'
import { isSoundDeleted } from './deleted-sound.ts'
import type { LayerStack } from './layer-stack.ts'
import { isEditable, LAYER_KINDS, NEW_LAYERS, type NewLayer } from './layer-tables.ts'
import { LayerTile } from './layer-tile.tsx'
import { Popover } from './popover.tsx'

const ROW_STEPS: Record<string, number> = { PageUp: -1, PageDown: 1 }

function AddMenu({ stack }: { stack: LayerStack }) {
  const isFull = stack.isFull.value
  const item = ({ label, layer }: NewLayer, close: () => void) => (
    <button
      type="button"
      key={label}
      class="menu-row"
      data-type={layer.type}
      onClick={() => {
        close()
        stack.add(layer)
      }}
    >
      <LayerTile type={layer.type} />
      <b>{label}</b>
    </button>
  )
  return (
    <footer>
      {isFull && <p class="hint">An overlay holds up to {MAX_LAYERS} layers.</p>}
      <Popover
        class="add-menu"
        label="Add layer"
        openerClass="button tinted"
        disabled={isFull}
        opener={
          <>
            <Glyph name="add" />
            Add layer
          </>
        }
      >
        {close => NEW_LAYERS.map(row => item(row, close))}
      </Popover>
    </footer>
  )
}

interface LayerRowProps {
  stack: LayerStack
  layer: CreatorLayer
  onKeyDown(event: KeyboardEvent): void
}

function LayerRow({ stack, layer, onKeyDown }: LayerRowProps) {
  const isHidden = layer.visible === false
  const visibility = isHidden ? 'Show' : 'Hide'
  const name = layer.name || 'Layer'
  return (
    <>
      <button
        type="button"
        class="menu-row"
        title="Drag to reorder. Page Up and Page Down move it too."
        aria-pressed={layer === stack.selected.value}
        onClick={() => stack.select(layer.id)}
        onKeyDown={onKeyDown}
      >
        <LayerTile type={layer.type} />
        <b dir="auto" title={name}>
          {name}
        </b>
        <span dir="auto" class="hint">
          {isSoundDeleted(layer.audio) ? 'Sound deleted' : LAYER_KINDS[layer.type].summary(layer)}
        </span>
      </button>
      <span class="layer-actions">
        <IconButton
          small
          kind="quiet"
          icon={isHidden ? 'eyeOff' : 'eye'}
          title={visibility}
          label={`${visibility} ${name}`}
          onClick={() => stack.toggleVisible(layer)}
        />
        <IconButton
          small
          kind="quiet"
          once
          icon="remove"
          title="Delete"
          label={`Delete ${name}`}
          onClick={() => stack.remove(layer.id)}
        />
      </span>
    </>
  )
}

export function LeftRail({ stack }: { stack: LayerStack }) {
  const rows = stack.layers.value.filter(isEditable).reverse()
  const [drag, setDrag] = useState<{ from: number; over?: number }>()
  const list = useRef<HTMLUListElement>(null)
  const justMoved = useRef<HTMLElement>(undefined)

  useLayoutEffect(() => {
    // An element that is put elsewhere loses the focus.
    justMoved.current?.focus()
    justMoved.current = undefined
  })
  useLayoutEffect(() => {
    list.current!.querySelector('[aria-pressed="true"]')?.scrollIntoView({ block: 'nearest' })
  }, [stack.selected.value?.id])

  function move(from: number, to: number): void {
    if (rows[from] && rows[to]) stack.reorder(rows[from].id, rows[to].id)
  }

  const moveByKey = (index: number) => (event: KeyboardEvent) => {
    const step = ROW_STEPS[event.key]
    if (!step || !rows[index + step]) return
    event.preventDefault()
    justMoved.current = event.currentTarget as HTMLElement
    move(index, index + step)
  }

  const dragging = (index: number) => ({
    draggable: true,
    'data-dragging': drag?.from === index || undefined,
    'data-drop':
      drag?.over === index && drag.from !== index ? (index < drag.from ? 'above' : 'below') : undefined,
    onDragStart: () => setDrag({ from: index }),
    onDragEnd: () => setDrag(undefined),
    onDragOver(event: DragEvent) {
      if (!drag) return
      event.preventDefault()
      if (drag.over !== index) setDrag({ ...drag, over: index })
    },
    onDrop: () => drag && move(drag.from, index),
  })

  return (
    <section class="layers-rail" aria-label="Layers">
      <header>
        <h3>Layers</h3>
        <span class="hint">
          {rows.length} {rows.length === 1 ? 'LAYER' : 'LAYERS'}
        </span>
      </header>
      {rows.length === 0 && (
        <p class="soft">
          No layers yet — tap <b>Add layer</b> below.
        </p>
      )}
      <ul ref={list}>
        {rows.map((layer, index) => (
          <li key={layer.id} data-hidden={layer.visible === false || undefined} {...dragging(index)}>
            <LayerRow stack={stack} layer={layer} onKeyDown={moveByKey(index)} />
          </li>
        ))}
      </ul>
      <AddMenu stack={stack} />
    </section>
  )
}
