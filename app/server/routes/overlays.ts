import type { Router } from 'express'
import { PLACEMENT_OVERLAY_IDS, type PlacementOverlayId } from '../../contracts/placement.ts'
import { createPlacement } from '../../core/overlays/placement.ts'
import { readJsonBody } from '../http/json-body.ts'
import { createOverlayPagesRouter } from '../http/overlay-pages.ts'
import type { RouteDeps } from './index.ts'

function readOverlayId(value: unknown): PlacementOverlayId | undefined {
  return PLACEMENT_OVERLAY_IDS.find(id => typeof value === 'string' && value.trim() === id)
}

/** The overlay pages, and the stand-ins by which the streamer places them. */
export function createOverlaysRouter({ io }: RouteDeps): Router {
  const placement = createPlacement()
  const router = createOverlayPagesRouter()

  router.post('/overlays/placement-test', readJsonBody, (request, response) => {
    const overlayId = readOverlayId(request.body?.overlayId)
    if (!overlayId) {
      response.status(400).json({ error: 'Unknown overlayId' })
      return
    }
    const durationMs = placement.start(overlayId)
    io.emit('overlay-placement-test', { overlayId, durationMs })
    response.json({ status: 'ok', overlayId, durationMs })
  })

  router.get('/overlays/placement-status', (request, response) => {
    const overlayId = readOverlayId(request.query.overlayId)
    if (overlayId) response.json(placement.status(overlayId))
    else response.status(400).json({ error: 'Unknown overlayId' })
  })

  return router
}
