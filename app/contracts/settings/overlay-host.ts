import { isRecord } from '../readers.ts'

/** The host has no port of its own: it answers where the application would. */
export interface OverlayHostSettings {
  enabled: boolean
}

export const overlayHostDefaults: OverlayHostSettings = { enabled: true }

export function normalizeOverlayHost(value: unknown): OverlayHostSettings {
  return { enabled: isRecord(value) && value.enabled === true }
}
