import { pathToFileURL } from 'node:url'
import type { ConsentRecord } from '../contracts/bridge.ts'
import { hasAcceptedTerms, storeConsent } from './consent.ts'
import { getDashboard, revealDashboard } from './dashboard-window.ts'
import { app, type BrowserWindow } from './desktop/index.ts'
import { createPageWindow, pagePath } from './page-window.ts'

const GATE_PAGE = 'onboarding'

let gate: BrowserWindow | undefined

/** The terms, in front of a dashboard that stays hidden. Who closes them without accepting ends the application. */
export function openConsentGate(): void {
  if (gate) {
    gate.focus()
    return
  }
  const win = createPageWindow(
    GATE_PAGE,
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
  win.webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  win.webContents.on('will-navigate', event => {
    if (event.url !== pathToFileURL(pagePath(GATE_PAGE)).href) event.preventDefault()
  })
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
