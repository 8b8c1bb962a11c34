import { normalizeButtonAction } from '#contracts/controller/actions.ts'
import {
  type ControllerState,
  emptyControllerState,
  GAMEPAD_BUTTON_THRESHOLD,
} from '#contracts/controller/controller-state.ts'
import type { PadMapping } from '#contracts/controller/pad-profile.ts'

/** A worn stick never quite comes to rest. */
const GAMEPAD_AXIS_DEADZONE = 0.08
const GAMEPAD_STICK_IDLE_THRESHOLD = 0.2
const TRIGGER_FLOOR = 0.01

/** In hundredths, so that a sensor's noise is no change. What is no number reads 0. */
function quantize(value: number | undefined, floor: number): number {
  return typeof value === 'number' && Math.abs(value) >= floor ? Math.round(value * 100) / 100 : 0
}

export function normalizeGamepadState(
  pad: Pick<Gamepad, 'buttons' | 'axes'>,
  { buttons, triggers, axes }: PadMapping,
): ControllerState {
  const state = emptyControllerState()
  for (const [index, name] of Object.entries(buttons)) {
    const field = normalizeButtonAction(name)
    const button = pad.buttons[Number(index)]
    if (button && field in state)
      Object.assign(state, { [field]: button.pressed || button.value > GAMEPAD_BUTTON_THRESHOLD })
  }
  const trigger = (index: number) => quantize(pad.buttons[index]?.value, TRIGGER_FLOOR)
  const axis = (index: number) => quantize(pad.axes[index], GAMEPAD_AXIS_DEADZONE)
  return {
    ...state,
    l2: trigger(triggers.leftButtonIndex),
    r2: trigger(triggers.rightButtonIndex),
    leftStickX: axis(axes.left.x),
    leftStickY: axis(axes.left.y),
    rightStickX: axis(axes.right.x),
    rightStickY: axis(axes.right.y),
  }
}

/** Whether somebody is playing. A stick that only drifts is drawn, but keeps nothing awake. */
export function hasControllerInput(state: ControllerState): boolean {
  const axes = [state.leftStickX, state.leftStickY, state.rightStickX, state.rightStickY]
  return (
    Object.values(state).includes(true) ||
    Math.max(state.l2, state.r2) > GAMEPAD_BUTTON_THRESHOLD ||
    axes.some(axis => Math.abs(axis) > GAMEPAD_STICK_IDLE_THRESHOLD)
  )
}
