import { clampInteger } from '../readers.ts'

/** The overlays that can show a stand-in of their content, so that the streamer can place them while idle. */
export const PLACEMENT_OVERLAY_IDS = [
  'chat-feed',
  'gift-feed',
  'top-gift',
  'top-gift-streak',
  'gift-tracker',
  'leaderboard-likes',
  'leaderboard-gifters',
  'choose-your-path',
] as const

export type PlacementOverlayId = (typeof PLACEMENT_OVERLAY_IDS)[number]

const MIN_DURATION_MS = 5000
const MAX_DURATION_MS = 30_000
const DEFAULT_DURATION_MS = 20_000

export function clampDuration(value: unknown): number {
  return clampInteger(value, MIN_DURATION_MS, MAX_DURATION_MS, DEFAULT_DURATION_MS)
}

export interface PlacementTest {
  overlayId: PlacementOverlayId
  durationMs: number
}

export interface PlacementStatus {
  active: boolean
  remainingMs: number
}

export interface PlacementApi {
  'POST /overlays/placement-test': (body: {
    overlayId: PlacementOverlayId
  }) => { status: 'ok' } & PlacementTest
  'GET /overlays/placement-status': (query: { overlayId: PlacementOverlayId }) => PlacementStatus
}

export interface PlacementEvents {
  'overlay-placement-test': (test: PlacementTest) => void
}
