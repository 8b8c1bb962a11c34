import {
  type ButtonField,
  type ControllerState,
  emptyControllerState,
} from '#contracts/controller/controller-state.ts'
import type { PadProfile, Side } from '#contracts/controller/pad-profile.ts'
import { layersOf, type Part, pressLayersOf, stacksOf } from './layers.ts'
import { PRESS_DETAIL } from './paint.ts'
import { setOpacity, setStyleIfChanged } from './write.ts'

const STOCK_STICK_TRAVEL = 8

/** Shows input on a scene by classes, opacities and transforms only, and writes nothing that is there already. */
export function createInputPainter({ layout }: PadProfile, parts: Part[], outline: SVGElement) {
  const { visualMap, stockPressedMap } = layout.runtime
  const partsById = new Map(parts.map(part => [part.id, part]))
  const anchors = new Map([...outline.querySelectorAll<SVGElement>('[id]')].map(node => [node.id, node]))
  const promoted = new Set<SVGElement>()

  function stacksLitBy(controlId: string) {
    const part = partsById.get(stockPressedMap[controlId] ?? '')
    return part ? stacksOf(part) : []
  }

  function setPressedState(controlId: string, pressed: boolean): void {
    const lit =
      controlId in stockPressedMap ? stacksLitBy(controlId).flatMap(pressLayersOf) : [anchors.get(controlId)]
    for (const layer of lit) layer?.classList.toggle('pressed', pressed)
  }

  /** At rest the layers have no opacity of their own, so that `setPressedState` can light them too. */
  function setTrigger(controlId: string, glow: number): void {
    for (const stack of stacksLitBy(controlId)) {
      if (glow > 0) {
        setOpacity(stack.press, glow)
        setOpacity(stack.pressDetail, glow * PRESS_DETAIL)
      } else {
        for (const layer of pressLayersOf(stack)) setStyleIfChanged(layer, 'opacity', '')
      }
    }
  }

  function translate(layer: SVGElement, x: number, y: number, travel: number): void {
    const [dx, dy] = [x, y].map(axis => Math.round(axis * travel * 100) / 100)
    if (dx || dy) {
      promoted.add(layer)
      setStyleIfChanged(layer, 'will-change', 'transform')
    }
    setStyleIfChanged(layer, 'transform', dx || dy ? `translate(${dx}px, ${dy}px)` : '')
  }

  function moveStick(side: Side, x: number, y: number): void {
    const { elementId, stockId, assetId } = visualMap.sticks[side]
    const { dotId, maxOffset } = layout.elements.find(element => element.id === elementId)!.motion!
    translate(anchors.get(dotId)!, x, y, maxOffset)
    const art = partsById.get((stockId ?? assetId)!)!
    const moving = art.cap ? [art.cap] : layersOf(art)
    for (const layer of moving) translate(layer, x, y, stockId ? STOCK_STICK_TRAVEL : maxOffset)
  }

  /** `strength` is that of the press feedback, from 0 to 1. */
  function draw(state: ControllerState, strength: number): void {
    for (const [field, controlId] of Object.entries(visualMap.buttons)) {
      setPressedState(controlId, state[field as ButtonField])
    }
    for (const side of ['l2', 'r2'] as const)
      setTrigger(visualMap.triggers[side], Math.min(1, state[side]) * strength)
    moveStick('left', state.leftStickX, state.leftStickY)
    moveStick('right', state.rightStickX, state.rightStickY)
  }

  function clear(): void {
    draw(emptyControllerState(), 0)
    for (const { id } of layout.elements) setPressedState(id, false)
    for (const layer of promoted) setStyleIfChanged(layer, 'will-change', '')
    promoted.clear()
  }

  return { setPressedState, draw, clear }
}
