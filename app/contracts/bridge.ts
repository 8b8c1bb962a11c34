/**
 * The channels between a page of ours and the core process. Each has one name and one signature; the page sees
 * them as the methods of `desktopApi`. Only plain data crosses.
 */

export interface BuildInfo {
  version: string
  commitHash: string | null
  buildTimestamp: string | null
  /** One printable name of exactly this build. */
  buildId: string
}

export interface ConsentRecord {
  acceptedVersion: string | null
  accepted18Plus: boolean
  acceptedAt: string | null
}

export type GiftArtResult =
  { status: 'ok'; giftId: string; name: string; filePath: string } | { status: 'canceled'; name: string }

/** The page asks and waits for one answer. */
export interface RequestChannels {
  'get-machine-id': () => string
  'get-app-version': () => string
  'build-info-get': () => BuildInfo
  'open-external': (url: string) => boolean
  'consent-get': () => ConsentRecord | null
  'consent-set': (consent: { acceptedVersion: string; accepted18Plus: boolean }) => { ok: boolean }
  'save-gift-art': (giftId: string) => GiftArtResult
}

/** The page says something and gets no answer. */
export interface MessageChannels {
  'window-minimize': () => void
  'window-maximize': () => void
  'window-close': () => void
  'open-customize': (overlayId: string) => void
}

/** The core process tells its pages. */
export interface PushChannels {
  'dashboard-flush': (request: { id: number }) => void
}
