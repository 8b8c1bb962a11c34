import { Refusal } from '#contracts/api.ts'
import { normalizeLayoutPrecision } from '#contracts/controller/pad-profile.ts'
import { ask } from '../../shared/ask.ts'
import { createLayouts, seedXboxLayoutsFromShell } from '../scene/layouts.ts'
import type { PadScene } from '../scene/pad-scene.ts'
import { describeBox, type EditableBox, growBox, moveBox } from './edit-box.ts'
import { createHandles } from './handles.ts'
import type { CalibrationMode } from './modes.ts'
import { createPanel, type StepAction } from './panel.ts'
import { calibratedLayouts, isStockKey, layoutOf, savedBoxes, targetsOf } from './saved.ts'

const WHEEL_STEP = 1.5

const KEY_ACTIONS: Record<string, StepAction> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
  '[': 'smaller',
  ']': 'larger',
  // What Shift makes of the brackets on most keyboards.
  '{': 'smaller',
  '}': 'larger',
}

const DIRECTIONS = { up: [0, -1], down: [0, 1], left: [-1, 0], right: [1, 0] } as const

/** Makes the page an editor of one group of boxes. Answers what takes the saved calibration. */
export function setupCalibration(
  { type, key, title }: CalibrationMode,
  scene: PadScene,
): (calibration: unknown) => void {
  const { profile } = scene
  let layouts = createLayouts(profile)
  const targets = targetsOf(layouts, key)
  let selected = targets[0]?.[0] ?? ''
  let isEdited = false

  document.body.classList.add('calibration-mode')
  document.body.classList.toggle('stock-calibration-mode', isStockKey(key))

  const labelOf = (id: string) =>
    id
      .replace(`${type}-`, '')
      .replace(/-stock$/, '')
      .replaceAll('-', ' ')
  const panel = createPanel({
    title: `${title} Calibration`,
    targets: new Map(targets.map(([id]) => [id, labelOf(id)])),
    onSelect: select,
    onStep: adjustSelection,
    onCopy: copy,
    onSave: save,
  })
  const showHandles = createHandles(scene.svg, targets, {
    onGrab: select,
    onDrag: (dx, dy) => move(dx, dy),
    onWheel(id, isUp) {
      selected = id
      edit(box => growBox(box, isUp ? WHEEL_STEP : -WHEEL_STEP))
    },
  })

  function render(): void {
    const boxes = layoutOf(layouts, key)
    scene.place(layouts)
    showHandles(boxes, selected)
    panel.show(
      selected,
      Object.entries(boxes).map(([id, box]) => [id, describeBox(box)]),
    )
  }

  function select(id: string): void {
    selected = id
    render()
  }

  function edit(change: (box: EditableBox) => void): void {
    const box = layoutOf(layouts, key)[selected]
    if (!box) return
    change(box)
    isEdited = true
    panel.tell('')
    render()
  }

  function move(dx: number, dy: number): void {
    const glyph = layouts.faceGlyphs[`${selected}-glyph`]
    if (glyph) moveBox(glyph, dx, dy)
    edit(box => moveBox(box, dx, dy))
  }

  function adjustSelection(action: StepAction, step: number): void {
    if (action === 'smaller' || action === 'larger')
      edit(box => growBox(box, action === 'larger' ? step : -step))
    else move(DIRECTIONS[action][0] * step, DIRECTIONS[action][1] * step)
  }

  const roundedLayout = () => normalizeLayoutPrecision(layoutOf(layouts, key))

  function copy(): void {
    navigator.clipboard.writeText(JSON.stringify(roundedLayout(), null, 2)).then(
      () => panel.tell('Copied calibration layout.'),
      refusal => console.warn('The layout was not copied:', refusal),
    )
  }

  async function save(): Promise<void> {
    try {
      await ask('POST /settings', {
        controllerOverlay: { calibration: { [type]: { [key]: roundedLayout() } } },
      })
      panel.tell('Saved calibration. Reload this page to verify persistence.')
    } catch (failure) {
      panel.tell(
        `Save failed: ${failure instanceof Refusal ? `HTTP ${failure.status}` : (failure as Error).message}`,
        true,
      )
    }
  }

  document.addEventListener('keydown', event => {
    if (event.ctrlKey || event.metaKey) return
    const action = KEY_ACTIONS[event.key]
    if (action) adjustSelection(action, event.shiftKey ? 5 : 1)
    else if (event.key.toLowerCase() === 'c') copy()
    else return
    event.preventDefault()
  })
  render()

  return calibration => {
    // Settings that are saved elsewhere must not undo the work in hand.
    if (isEdited) return
    layouts = calibratedLayouts(profile, calibration)
    // Only the group in hand follows the shell, so the page shows just what a save will put on stream.
    const isSaved = Object.keys(savedBoxes(calibration, profile, key)).length > 0
    seedXboxLayoutsFromShell(profile, layouts, other => other !== key || isSaved)
    render()
  }
}
