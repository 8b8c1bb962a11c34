import type { Router } from 'express'
import { collectMediaIdsFromOverlay, isWebhookItem } from '#contracts/features/creator.ts'
import type { Creator } from '#core/creator/creator.ts'
import { validateOverlay } from '#core/creator/validate.ts'
import { answer } from '../../http/answer.ts'
import { onlyMember, orFail, orSay, readId, readJsonUpTo } from './requests.ts'

const INVALID = 'Invalid overlay'

export function addItemRoutes(router: Router, { overlays, webhooks, media }: Creator): void {
  answer(router, 'GET /creator/overlays', () =>
    orFail('Could not load overlays', () => ({ overlays: overlays.listOverlays() })),
  )

  answer(router, 'GET /creator/overlays/:id', (_query, { params }) =>
    orFail('Could not load overlay', () => ({
      overlay: orSay(overlays.getOverlay(readId(params.id, INVALID)), 404, 'Overlay not found'),
    })),
  )

  router.put('/creator/overlays/:id', readJsonUpTo('256kb', INVALID))
  answer(router, 'PUT /creator/overlays/:id', (body, { params }) =>
    orFail('Could not save overlay', () => {
      const id = readId(params.id, INVALID)
      const earlier = overlays.getOverlay(id)
      const storedStatus = earlier && isWebhookItem(earlier) ? earlier.webhook?.lastStatus : undefined
      const overlay = orSay(validateOverlay(onlyMember(body, 'overlay'), id, storedStatus), 400, INVALID)
      overlays.upsertOverlay(overlay)
      // Only what the earlier version named: another upload may be waiting for its design to be saved.
      media.cleanupUnreferencedMediaIds(collectMediaIdsFromOverlay(earlier))
      return { overlay }
    }),
  )

  answer(router, 'DELETE /creator/overlays/:id', (_body, { params }) =>
    orFail('Could not delete overlay', () => {
      const id = readId(params.id, INVALID)
      const earlier = overlays.getOverlay(id)
      overlays.deleteOverlay(id)
      media.cleanupUnreferencedMediaIds(collectMediaIdsFromOverlay(earlier))
      return { status: 'ok' as const }
    }),
  )

  answer(router, 'POST /creator/webhooks/:id/test', (_body, { params }) =>
    orFail('Could not test webhook', async () => {
      const outcome = await webhooks.testWebhook(readId(params.id, 'Invalid webhook'))
      return { status: 'ok' as const, webhookStatus: orSay(outcome, 404, 'Webhook not found') }
    }),
  )
}
