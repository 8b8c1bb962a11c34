import { getController } from '#contracts/controller/controllers.ts'
import type { ControllerType } from '#contracts/settings/controller-overlay.ts'
import type { CalibrationKey } from './saved.ts'

/** By the value of `calibrate` in the page's address. `lit` is the layout whose controls are shown pressed. */
const MODES = {
  'stock-base': { key: 'stockBase', title: 'Stock Base' },
  'stock-light': { key: 'stockLight', title: 'Stock Light' },
  'stock-sticks': { key: 'stockSticks', title: 'Stock Stick' },
  'stock-face': { key: 'stockFace', title: 'Stock Face Button' },
  'stock-center': { key: 'stockCenter', title: 'Stock Center Button' },
  'stock-shoulders': { key: 'stockShoulders', title: 'Stock Shoulder/Trigger' },
  'stock-dpad': { key: 'stockDpad', title: 'Stock D-pad' },
  base: { key: 'base', title: 'Base' },
  glow: { key: 'glow', title: 'Glow' },
  sticks: { key: 'sticks', title: 'Stick', lit: 'sticks' },
  'face-buttons': { key: 'faceButtons', title: 'Face Button', lit: 'faceButtons' },
  face: { key: 'faceGlyphs', title: 'Face Glyph', lit: 'faceButtons' },
  center: { key: 'center', title: 'Center', lit: 'center' },
  shoulders: { key: 'shoulders', title: 'Shoulder', lit: 'shoulders' },
  dpad: { key: 'dpad', title: 'D-pad', lit: 'dpad' },
} as const

export interface CalibrationMode {
  type: ControllerType
  key: CalibrationKey
  title: string
  lit?: CalibrationKey
}

export function readCalibrationMode(query: URLSearchParams): CalibrationMode | undefined {
  const name = query.get('calibrate') ?? ''
  if (!Object.hasOwn(MODES, name)) return undefined
  const { id: type } = getController(query.get('controller') || query.get('controllerType') || 'ps5')
  return { ...MODES[name as keyof typeof MODES], type }
}
