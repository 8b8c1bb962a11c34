import { clamp, recordOf } from '../readers.ts'

export interface ChoosePathOverlaySettings {
  enabled: boolean
  /** Of the game's sounds in the dashboard window, in percent. */
  volume: number
}

export const choosePathOverlayDefaults: ChoosePathOverlaySettings = { enabled: true, volume: 80 }

/** Takes the whole section: a partial change has to be laid over the stored one first. */
export function normalizeChoosePathOverlay(value: unknown): ChoosePathOverlaySettings {
  const { enabled, volume } = recordOf(value)
  return { enabled: enabled !== false, volume: clamp(volume, 0, 100, choosePathOverlayDefaults.volume) }
}
