import type { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { PLACEMENT_OVERLAY_IDS, type PlacementOverlayId } from '#contracts/features/placement.ts'
import { recordOf } from '#contracts/readers.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'
import { createOverlayPagesRouter } from '../http/overlay-pages.ts'

function readOverlayId(value: unknown): PlacementOverlayId {
  const overlayId = PLACEMENT_OVERLAY_IDS.find(id => typeof value === 'string' && value.trim() === id)
  if (!overlayId) throw new Refusal(400, 'Unknown overlayId')
  return overlayId
}

/** The overlay pages, and the stand-ins by which the streamer places them. */
export function createOverlaysRouter({
  broadcast,
  placement,
}: Pick<Engines, 'broadcast' | 'placement'>): Router {
  const router = createOverlayPagesRouter()

  answer(router, 'POST /overlays/placement-test', body => {
    const overlayId = readOverlayId(recordOf(body).overlayId)
    const durationMs = placement.start(overlayId)
    broadcast('overlay-placement-test', { overlayId, durationMs })
    return { status: 'ok', overlayId, durationMs }
  })

  answer(router, 'GET /overlays/placement-status', query => placement.status(readOverlayId(query.overlayId)))

  return router
}
