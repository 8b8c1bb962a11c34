/** What a pad's buttons and sticks are doing, in the same words for every pad. */

export const BUTTON_FIELDS = [
  'faceSouth',
  'faceEast',
  'faceWest',
  'faceNorth',
  'back',
  'dpadUp',
  'dpadDown',
  'dpadLeft',
  'dpadRight',
  'leftStickPress',
  'rightStickPress',
  'l1',
  'r1',
  'options',
  'share',
  'ps',
  'touchpad',
  'mute',
] as const
export type ButtonField = (typeof BUTTON_FIELDS)[number]

/** Triggers run from 0 to 1, axes from -1 (left, up) to 1; both in hundredths. */
export interface ControllerState extends Record<ButtonField, boolean> {
  l2: number
  r2: number
  leftStickX: number
  leftStickY: number
  rightStickX: number
  rightStickY: number
}

export function emptyControllerState(): ControllerState {
  const released = Object.fromEntries(BUTTON_FIELDS.map(field => [field, false])) as Record<
    ButtonField,
    boolean
  >
  return { ...released, l2: 0, r2: 0, leftStickX: 0, leftStickY: 0, rightStickX: 0, rightStickY: 0 }
}
