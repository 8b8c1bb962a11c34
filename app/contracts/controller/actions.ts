import type { ButtonField } from './controller-state.ts'
import type { PadAction } from './pad-profile.ts'

/** What the pads themselves call their buttons. */
const BUTTON_ACTION_ALIASES: Record<string, ButtonField> = {
  a: 'faceSouth',
  cross: 'faceSouth',
  b: 'faceEast',
  circle: 'faceEast',
  x: 'faceWest',
  square: 'faceWest',
  y: 'faceNorth',
  triangle: 'faceNorth',
  l1: 'l1',
  lb: 'l1',
  r1: 'r1',
  rb: 'r1',
  create: 'share',
  share: 'share',
  select: 'back',
  view: 'back',
  options: 'options',
  start: 'options',
  menu: 'options',
  ls: 'leftStickPress',
  rs: 'rightStickPress',
  dup: 'dpadUp',
  ddown: 'dpadDown',
  dleft: 'dpadLeft',
  dright: 'dpadRight',
  ps: 'ps',
  guide: 'ps',
  touchpad: 'touchpad',
  mute: 'mute',
}

const LEGACY_ACTION_ALIASES: Partial<Record<PadAction, string>> = {
  confirm: 'faceSouth',
  cancel: 'faceEast',
  primary: 'faceWest',
  secondary: 'faceNorth',
  bumper_left: 'l1',
  bumper_right: 'r1',
  dpad_up: 'dpadUp',
  dpad_down: 'dpadDown',
  dpad_left: 'dpadLeft',
  dpad_right: 'dpadRight',
  stick_left_press: 'leftStickPress',
  stick_right_press: 'rightStickPress',
  trigger_left: 'l2',
  trigger_right: 'r2',
  stick_left: 'leftStick',
  stick_right: 'rightStick',
  home: 'ps',
}

const FIELDS = new Map(Object.entries({ ...LEGACY_ACTION_ALIASES, ...BUTTON_ACTION_ALIASES }))

/** The field of `ControllerState` that a button or an action stands for; any other name is answered as it is. */
export function normalizeButtonAction(name: string): string {
  return FIELDS.get(name) ?? name
}
