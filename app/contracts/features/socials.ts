import type { SocialsOverlaySettings } from '../settings/socials-overlay.ts'

export interface SocialsApi {
  'GET /socials/config': () => { socialsOverlay: SocialsOverlaySettings; accountLimit: number }
  'POST /socials/test': () => { status: 'ok' } | { status: 'ignored'; reason: 'disabled' }
}

export interface SocialsEvents {
  'socials-test': (test: { timestamp: number }) => void
}
