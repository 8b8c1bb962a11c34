import { CONTROLLER_TYPES, type ControllerType } from '../settings/controller-overlay.ts'
import type { PadProfile } from './pad-profile.ts'
import { ps4 } from './profiles/ps4.ts'
import { ps5 } from './profiles/ps5.ts'
import { xbox } from './profiles/xbox.ts'
import { warn } from './warn.ts'

export const CONTROLLERS: Record<ControllerType, PadProfile> = { xbox, ps5, ps4 }

export function getController(type: unknown): PadProfile {
  const known = CONTROLLER_TYPES.find(candidate => candidate === type)
  if (!known) warn('UNKNOWN_CONTROLLER_TYPE', 'Controller family is not defined.', { type })
  return CONTROLLERS[known ?? 'ps5']
}

/** The newer pad is asked first: its id names the same maker as the older one's. */
export function detectControllerType(gamepadId = ''): ControllerType {
  const id = gamepadId.toLowerCase()
  const found = [ps5, ps4, xbox].find(({ detection }) => detection.some(text => id.includes(text)))
  if (!found) warn('UNRECOGNIZED_CONTROLLER', 'Controller did not match a known family.', { gamepadId })
  return found?.id ?? 'ps5'
}

/** The first that matches counts. */
const FRIENDLY_NAMES = [
  ['dualsense', 'PS5 DualSense'],
  ['dualshock 4', 'PS4 DualShock 4'],
  ['dualshock', 'PS4 DualShock'],
  ['xbox series', 'Xbox Series X/S'],
  ['xbox one', 'Xbox One'],
  ['xbox', 'Xbox Controller'],
  ['sony', 'PlayStation'],
  ['playstation', 'PlayStation'],
] as const
const LONGEST_NAME = 28

export function getFriendlyName(gamepadId = ''): string {
  const id = gamepadId.toLowerCase()
  const known = FRIENDLY_NAMES.find(([text]) => id.includes(text))
  return known?.[1] ?? gamepadId.split('(')[0]!.trim().slice(0, LONGEST_NAME)
}
