import type { ConsentRecord } from '#contracts/bridge.ts'
import { LEGAL } from '#contracts/legal-copy.ts'
import { settings } from '#core/settings/store.ts'

/** Who accepted an older text is asked again. */
export const hasAcceptedTerms = () => settings.getSettings().consent.acceptedVersion === LEGAL.version

/** The time is ours: a page only says what was accepted. False when that is not the present text, or not all of it. */
export function storeConsent(accepted: Omit<ConsentRecord, 'acceptedAt'>): boolean {
  const { acceptedVersion, accepted18Plus } = accepted
  if (acceptedVersion !== LEGAL.version || accepted18Plus !== true) return false
  const acceptedAt = new Date().toISOString()
  settings.updateSettings({ consent: { acceptedVersion, accepted18Plus, acceptedAt } })
  return true
}
