import type { ConsentRecord } from '#contracts/bridge.ts'
import { app, type BrowserWindow } from '#desktop/index.ts'
import { hasAcceptedTerms, storeConsent } from './consent.ts'
import { getDashboard, revealDashboard } from './dashboard-window.ts'
import { createPageWindow } from './page-window.ts'

let gate: BrowserWindow | undefined

/** The terms, in front of a dashboard that stays hidden. Who closes them without accepting ends the application. */
export function openConsentGate(): void {
  if (gate) {
    gate.focus()
    return
  }
  const win = createPageWindow(
    'onboarding',
    {},
    {
      width: 520,
      height: 720,
      resizable: false,
      transparent: true,
      backgroundColor: '#00000000',
      parent: getDashboard(),
      modal: true,
    },
  )
  gate = win
  win.once('ready-to-show', () => win.show())
  win.once('closed', () => {
    gate = undefined
    if (!hasAcceptedTerms()) app.quit()
  })
}

export function acceptTerms(accepted: Omit<ConsentRecord, 'acceptedAt'>): { ok: boolean } {
  if (!storeConsent(accepted)) return { ok: false }
  gate?.close()
  revealDashboard()
  return { ok: true }
}
