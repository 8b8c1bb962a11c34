import type { PadProfile } from '#contracts/controller/pad-profile.ts'
import { recordOf } from '#contracts/readers.ts'
import { createLayouts, type PadLayouts, STOCK_CALIBRATION_KEYS } from '../scene/layouts.ts'
import { BOX_FIELDS, type EditableBox } from './edit-box.ts'

/** Calibration is stored by pad, then by one of these keys, then by the id of a box. */

type StockKey = keyof typeof STOCK_CALIBRATION_KEYS
export type CalibrationKey = StockKey | Exclude<keyof PadLayouts, 'stock'>

export const isStockKey = (key: string): key is StockKey => Object.hasOwn(STOCK_CALIBRATION_KEYS, key)

/** What is saved under a key. For stock art that is all of it, of which only the key's group is read back. */
export function layoutOf(layouts: PadLayouts, key: CalibrationKey): Record<string, EditableBox> {
  return layouts[isStockKey(key) ? 'stock' : key]
}

export function targetsOf(layouts: PadLayouts, key: CalibrationKey): Array<[id: string, box: EditableBox]> {
  if (!isStockKey(key)) return Object.entries(layoutOf(layouts, key))
  return Object.entries(layouts.stock).filter(
    ([, asset]) => asset.calibrationGroup === STOCK_CALIBRATION_KEYS[key],
  )
}

export function savedBoxes(calibration: unknown, profile: PadProfile, key: string) {
  return recordOf(recordOf(recordOf(calibration)[profile.id])[key])
}

/** The profile's boxes with what was saved laid over them. Only finite numbers are taken, one by one. */
export function calibratedLayouts(profile: PadProfile, calibration: unknown): PadLayouts {
  const layouts = createLayouts(profile)
  const { stock: _byGroup, ...controls } = layouts
  for (const key of Object.keys({ ...STOCK_CALIBRATION_KEYS, ...controls }) as CalibrationKey[]) {
    for (const [id, box] of targetsOf(layouts, key)) {
      const saved = recordOf(savedBoxes(calibration, profile, key)[id])
      for (const field of BOX_FIELDS) {
        if (field in box && Number.isFinite(saved[field])) Object.assign(box, { [field]: saved[field] })
      }
    }
  }
  return layouts
}
