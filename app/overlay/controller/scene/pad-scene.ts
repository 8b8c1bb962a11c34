import { type ControllerState, emptyControllerState } from '#contracts/controller/controller-state.ts'
import { CONTROLLERS } from '#contracts/controller/controllers.ts'
import type { PadProfile } from '#contracts/controller/pad-profile.ts'
import type { ControllerType } from '#contracts/settings/controller-overlay.ts'
import { element } from '../../shared/element.ts'
import { svg } from '../../shared/svg.ts'
import { createOutline, placeOutline } from './anchors.ts'
import { createSharedDefinitions } from './filters.ts'
import { createInputPainter } from './input-painter.ts'
import { arrangeParts, createPart, layersOf } from './layers.ts'
import { createLayouts, type PadLayouts } from './layouts.ts'
import {
  applyThemeGroupGradients,
  createGroupGradients,
  type PadLook,
  paintPart,
  paintShared,
} from './paint.ts'
import { placedAssets, placePart } from './placement.ts'
import './scene.css'

/** Takes in the PS5's triggers, which stand above the top of its profile. */
const STOCK_VIEW_BOX = '0 -45 400 367'

/** One pad on the page. No call writes to the document what it holds already. */
export interface PadScene {
  profile: PadProfile
  svg: SVGElement
  /** Colours, finish and press feedback. Due after each `show`: the pads share their light's and press's filters. */
  paint(look: PadLook): void
  /** Puts everything on these boxes: `createLayouts(profile)`, changed at will. Art follows its moved control. */
  place(layouts: PadLayouts): void
  draw(state: ControllerState): void
  /** Lights one control, a trigger too. */
  setPressedState(controlId: string, pressed: boolean): void
  /** Releases everything and puts the sticks to rest. */
  clear(): void
  /** The layers of a stock asset, from the bottom up. */
  getStockElementGroup(assetId: string): SVGElement[]
}

function createPadScene(profile: PadProfile, split: boolean, wrap: HTMLElement): PadScene {
  const { id: type, layout } = profile
  const defaults = createLayouts(profile)
  const parts = Object.entries(defaults.stock).map(([id, asset]) => createPart(type, id, asset))
  const outline = createOutline(profile)
  const input = createInputPainter(profile, parts, outline)
  const drawing = svg(
    'svg',
    { class: 'ctrl-svg', viewBox: type === 'ps5' ? STOCK_VIEW_BOX : layout.viewBox },
    svg('defs', {}, ...createGroupGradients(type), ...parts.flatMap(part => part.filters)),
    arrangeParts(type, parts, defaults.stock, split),
    outline,
  )
  wrap.append(drawing)

  let assets = defaults.stock
  let look: PadLook | undefined
  let state = emptyControllerState()

  const scene: PadScene = {
    profile,
    svg: drawing,
    paint(next) {
      look = next
      paintShared(look)
      for (const part of parts) paintPart(part, assets[part.id]!, look)
      applyThemeGroupGradients(type, parts, assets, look.themeGroups)
      // A trigger that is held takes the new strength.
      if (state.l2 || state.r2) scene.draw(state)
    },
    place(layouts) {
      assets = placedAssets(profile, layouts, defaults)
      for (const part of parts) placePart(part, assets[part.id]!)
      placeOutline(outline, layouts)
      if (look) applyThemeGroupGradients(type, parts, assets, look.themeGroups)
    },
    draw(next) {
      state = next
      input.draw(state, (look?.pressFeedback.strength ?? 30) / 100)
    },
    setPressedState: input.setPressedState,
    clear() {
      state = emptyControllerState()
      input.clear()
    },
    getStockElementGroup: assetId => parts.filter(part => part.id === assetId).flatMap(layersOf),
  }
  scene.place(defaults)
  return scene
}

/**
 * The pads of a page, one at a time in `root`, which must be in the document. Each is built when it is first shown
 * and then kept. `split` is for the page on stream.
 */
export function createPadStage(root: HTMLElement, { split }: { split: boolean }) {
  const scenes = new Map<ControllerType, PadScene>()
  root.prepend(createSharedDefinitions())
  return {
    show(type: ControllerType): PadScene {
      if (!scenes.has(type)) {
        const wrap = element('div', 'ctrl-wrap')
        wrap.id = `ctrl-${type}`
        root.prepend(wrap)
        scenes.set(type, createPadScene(CONTROLLERS[type], split, wrap))
      }
      for (const [other, scene] of scenes) scene.svg.parentElement?.classList.toggle('active', other === type)
      return scenes.get(type)!
    },
  }
}
