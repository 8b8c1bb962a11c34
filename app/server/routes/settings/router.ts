import { Router } from 'express'
import { normalizeBattleOverlayConfig } from '../../../contracts/settings/battle-overlay.ts'
import type { Settings } from '../../../contracts/settings/settings.ts'
import { normalizeTimerOverlayConfig } from '../../../contracts/settings/timer-overlay.ts'
import { isValidationError } from '../../../contracts/settings/validation-error.ts'
import { readJsonBody } from '../../http/json-body.ts'
import type { RouteDeps } from '../index.ts'
import { emitConfigUpdates } from './config-updates.ts'
import { readSettingsPatch } from './patch.ts'
import { createWriterRevisions, parseSettingsWriteOrder } from './write-order.ts'

/** Secrets stay in the core process, and pages get these two overlays complete whatever an older file holds. */
function viewForPages({ tiktokSessionId, tiktokTargetIdc, ...settings }: Settings) {
  const { apiKey, ...tiktokSign } = settings.tiktokSign
  const { oauthToken, ...twitch } = settings.twitch
  return {
    ...settings,
    tiktokSign,
    twitch,
    battleOverlay: normalizeBattleOverlayConfig(settings.battleOverlay),
    timerOverlay: normalizeTimerOverlayConfig(settings.timerOverlay),
  }
}

export function createSettingsRouter({ io, ...engines }: RouteDeps): Router {
  const { settings, boss, timer, counters } = engines
  const revisions = createWriterRevisions()
  const router = Router()

  router.get('/settings', (_request, response) => {
    try {
      response.json(viewForPages(settings.getSettings()))
    } catch (error) {
      console.error('[settings] Could not read settings:', error)
      response.status(500).json({ error: 'Could not read settings' })
    }
  })

  router.post('/settings', readJsonBody, (request, response) => {
    try {
      const order = parseSettingsWriteOrder(request.headers)
      if (order && revisions.isStale(order)) {
        response.json({ status: 'ok' })
        return
      }
      const patch = readSettingsPatch(request.body, settings.getSettings())
      const saved = settings.updateSettings(patch)
      if (order) revisions.record(order)

      if (patch.bossOverlay) boss?.configure()
      if (patch.timerOverlay) timer?.configure()
      if (patch.counterOverlay || patch.winLossOverlay) counters?.configure()
      emitConfigUpdates(io, engines, patch, saved)

      const { streamInteractions } = saved
      response.json({ status: 'ok', ...(patch.streamInteractions && { streamInteractions }) })
    } catch (error) {
      if (isValidationError(error)) {
        response.status(400).json({ error: error.message || 'Invalid settings' })
        return
      }
      console.error('[settings] Could not save settings:', error)
      response.status(500).json({ error: 'Could not save settings' })
    }
  })

  return router
}
