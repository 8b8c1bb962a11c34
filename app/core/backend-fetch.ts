import { BACKEND_URL, isPlaceholder } from '#contracts/maker-addresses.ts'
import { settings } from './settings/store.ts'

let implementation: typeof fetch | null = null
let isPackaged = false

/**
 * Every request to the backend goes through here, so that the shell can route it through the browser's network
 * stack, which trusts the certificates that the operating system trusts today, not those of our release.
 */
export const backendFetch: typeof fetch = (input, init) => (implementation ?? fetch)(input, init)

export function setBackendFetchImpl(fetchImpl: typeof fetch | null): void {
  implementation = fetchImpl
}

/** An installed build talks to the built-in backend only. */
export function setPackagedBuild(packaged: boolean): void {
  isPackaged = packaged
}

export const isPackagedBuild = (): boolean => isPackaged

/** Without a trailing slash. The first address that is set counts, even when it turns out to be unusable. */
export function resolveBackendBase(): string {
  if (isPackaged) return BACKEND_URL
  const chosen = settings.getSettings().backendBaseUrl || process.env.ZINTRA_BACKEND_URL || ''
  const url = URL.parse(String(chosen).trim())
  return url && /^https?:$/.test(url.protocol) ? url.href.replace(/\/+$/, '') : BACKEND_URL
}

/** False while the address is below `.example`, where nobody answers: then no request to the backend is made. */
export function isBackendConfigured(): boolean {
  return !isPlaceholder(resolveBackendBase())
}
