import { isRecord } from '#contracts/readers.ts'
import { isBackendConfigured, resolveBackendBase } from '#core/backend-fetch.ts'
import type { Clock } from '#core/clock.ts'
import { readJson } from '#core/read-up-to.ts'
import manifest from '../../../../package.json' with { type: 'json' }
import { withDeadline } from './deadline.ts'

const SIGN_KEY_TTL_MS = 300_000
const VEND_TIMEOUT_MS = 5000

export interface SignKeyDeps extends Clock {
  fetch: typeof fetch
  machineId: string | null
  registerSecret(value: string): void
}

export interface SignKeyRequest {
  tiktokOpenId: string
  tiktokUsername: string
  /** For a caller that wants to see whether a request is made. */
  fetchImpl?: typeof fetch
}

export type SignKeys = ReturnType<typeof createSignKeys>

/** The key for the signing service that the maker's backend hands out. It is kept in memory only. */
export function createSignKeys(deps: SignKeyDeps) {
  const { machineId, registerSecret, wallNow } = deps
  let cached: { key: string; expiresAt: number } | null = null
  let inFlight: Promise<string | null> | null = null

  async function vend(request: SignKeyRequest, signal: AbortSignal): Promise<string | null> {
    const { tiktokOpenId, tiktokUsername, fetchImpl = deps.fetch } = request
    const response = await fetchImpl(`${resolveBackendBase()}/api/signing/tiktok-jwt`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ tiktokOpenId, tiktokUsername, machineId, appVersion: manifest.version }),
      signal,
    })
    if (!response.ok) {
      console.error(`[TIKTOK] Sign key fetch failed: status ${response.status}`)
      return null
    }
    const answer = await readJson(response)
    const key = isRecord(answer) && typeof answer.apiKey === 'string' ? answer.apiKey.trim() : ''
    registerSecret(key)
    return key || null
  }

  async function fetchSignApiKey(request: SignKeyRequest): Promise<string | null> {
    try {
      return await withDeadline(deps, VEND_TIMEOUT_MS, signal => vend(request, signal))
    } catch (error) {
      // The parser quotes what it was given, and that may be the key.
      const message = error instanceof SyntaxError ? 'the answer is not JSON' : (error as Error).message
      console.error(`[TIKTOK] Sign key fetch error: ${message}`)
      return null
    }
  }

  return {
    /** Never fails. The backend allows ten requests a quarter of an hour, so all callers share its answers. */
    async getSignApiKey(request: SignKeyRequest): Promise<string | null> {
      if (!isBackendConfigured()) return null
      if (cached && cached.expiresAt > wallNow()) return cached.key
      if (inFlight) return inFlight

      const answer = fetchSignApiKey(request)
      inFlight = answer
      const key = await answer
      // After an invalidation this may well be the key that was refused.
      if (inFlight !== answer) return key
      inFlight = null
      if (key) cached = { key, expiresAt: wallNow() + SIGN_KEY_TTL_MS }
      return key
    },

    invalidate(): void {
      cached = null
      inFlight = null
    },
  }
}
