export const emptyControllerState = () => ({
  faceSouth: false,
  faceEast: false,
  faceWest: false,
  faceNorth: false,
  back: false,
  dpadUp: false,
  dpadDown: false,
  dpadLeft: false,
  dpadRight: false,
  leftStickPress: false,
  rightStickPress: false,
  leftStickX: 0,
  leftStickY: 0,
  rightStickX: 0,
  rightStickY: 0,
  l1: false,
  r1: false,
  l2: 0,
  r2: 0,
  options: false,
  share: false,
  ps: false,
  touchpad: false,
  mute: false,
})

/** The input of one pad: sticks from -1 to 1, triggers from 0 to 1. */
export type ControllerState = ReturnType<typeof emptyControllerState>

export type ButtonField = {
  [Field in keyof ControllerState]: ControllerState[Field] extends boolean ? Field : never
}[keyof ControllerState]

/** A button above this value is pressed, a trigger is lit. */
export const GAMEPAD_BUTTON_THRESHOLD = 0.15
