import { svg } from '../../shared/svg.ts'
import { setCircleAttrs, setRectAttrs } from '../scene/write.ts'
import type { EditableBox } from './edit-box.ts'

interface HandleListeners {
  onGrab(id: string): void
  /** In the scene's own units, since the last call. */
  onDrag(dx: number, dy: number): void
  onWheel(id: string, isUp: boolean): void
}

/** An outline over each box. The art itself is no handle: much of a drawing's box is empty, and covers others. */
export function createHandles(
  scene: SVGElement,
  targets: Array<[string, EditableBox]>,
  listeners: HandleListeners,
) {
  const layer = scene.appendChild(svg('g', {})) as SVGGElement
  let pointer: DOMPoint | undefined
  const inScene = ({ clientX, clientY }: PointerEvent) =>
    new DOMPoint(clientX, clientY).matrixTransform(layer.getScreenCTM()!.inverse())

  function createHandle(id: string, box: EditableBox): SVGElement {
    // A glyph's box is measured in the frame of the group that holds it.
    const transform = scene.querySelector(`#${id}`)?.closest('g[transform]')?.getAttribute('transform') ?? ''
    const handle = svg('cx' in box ? 'circle' : 'rect', {
      class: 'calibration-target',
      'data-id': id,
      transform,
    })
    handle.addEventListener('pointerdown', event => {
      event.preventDefault()
      pointer = inScene(event)
      listeners.onGrab(id)
    })
    const onWheel = (event: WheelEvent) => {
      event.preventDefault()
      listeners.onWheel(id, event.deltaY < 0)
    }
    handle.addEventListener('wheel', onWheel, { passive: false })
    return layer.appendChild(handle)
  }
  const handles = new Map(targets.map(([id, box]) => [id, createHandle(id, box)]))

  addEventListener('pointermove', event => {
    if (!pointer) return
    const from = pointer
    pointer = inScene(event)
    listeners.onDrag(pointer.x - from.x, pointer.y - from.y)
  })
  for (const end of ['pointerup', 'pointercancel']) {
    addEventListener(end, () => {
      pointer = undefined
    })
  }

  return (boxes: Record<string, EditableBox>, selected: string): void => {
    for (const [id, handle] of handles) {
      const box = boxes[id]!
      if ('cx' in box) setCircleAttrs(handle, box)
      else if ('size' in box)
        setRectAttrs(handle, {
          x: box.x - box.size / 2,
          y: box.y - box.size / 2,
          width: box.size,
          height: box.size,
        })
      else setRectAttrs(handle, box)
      handle.classList.toggle('selected', id === selected)
      if (id === selected && handle.nextSibling) layer.append(handle)
    }
  }
}
