import { signal } from '@preact/signals'
import type { InputCapabilities } from '#contracts/features/interactions.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, requireOk } from '../../../shared/local-server.ts'
import { restoreAuthoritativeConfig } from './saving.ts'
import { formError, status, whilePending } from './state.ts'

const CHANGE_LIMIT_MS = 5000
const FAIL_SAFE_LIMIT_MS = 4000
const MAX_ATTEMPTS = 3

const NOTHING_KNOWN: InputCapabilities = {
  platform: '',
  standardAvailable: false,
  gameCompatibilityAvailable: false,
  gameCompatibilityReason: 'compatibility-unavailable',
}

/** Null while they are being asked for. */
export const capabilities = signal<InputCapabilities | null>(null)

/** "Send keys". The first settings say where it stands; from then on only this page's own changes do. */
export const isArmed = signal(false)

/** There "Send keys" can't be switched on. */
export const cannotPress = () =>
  Boolean(capabilities.value?.platform) && !capabilities.value?.standardAvailable

let requestVersion = Date.now() * 1000
let latestChange = 0

export async function loadInputCapabilities(): Promise<void> {
  capabilities.value = await ask('GET /stream-interactions/capabilities').catch(() => NOTHING_KNOWN)
}

/**
 * Answers whether the server is now as asked. Another page, or a clock that was set back, may have left it with a
 * version above ours; the request is then repeated above that one.
 */
async function request(armed: boolean, limitMs: number, isStillWanted = () => true): Promise<boolean> {
  for (let attempt = 0; attempt < MAX_ATTEMPTS && isStillWanted(); attempt++) {
    requestVersion = Math.min(requestVersion + 1, Number.MAX_SAFE_INTEGER)
    const options = { signal: AbortSignal.timeout(limitMs) }
    try {
      const answer = requireOk(
        await ask('POST /stream-interactions/output', { armed, requestVersion }, options),
      )
      if (answer.streamInteractions.armed === armed) return true
      requestVersion = Math.max(requestVersion, answer.latestRequestVersion)
    } catch (error) {
      console.warn('A change of the key output was not confirmed:', error)
      break
    }
  }
  return false
}

async function failSafe(): Promise<void> {
  const isOff = await request(false, FAIL_SAFE_LIMIT_MS)
  isArmed.value = !isOff
  if (!isOff) await restoreAuthoritativeConfig()
  const text = isOff
    ? 'The output change was not confirmed, so Zintra kept key sending off.'
    : 'Zintra could not confirm key output. Treat it as ON and restart Zintra.'
  formError.value = text
  status.value = { tone: 'failure', text }
  toast(text, 'error')
}

/** Not queued: switching off must never wait for anything. */
export function saveOutputArmed(armed: boolean): Promise<void> {
  const change = ++latestChange
  const isLatest = () => change === latestChange
  isArmed.value = armed
  return whilePending(async () => {
    const isConfirmed = await request(armed, CHANGE_LIMIT_MS, isLatest)
    // What overtakes a change is always a switching off, which has a fail-safe of its own.
    if (!isLatest()) return
    if (!isConfirmed) return failSafe()
    formError.value = ''
    const text = armed ? 'Key sending is on for the focused app.' : 'Key sending is off.'
    status.value = { tone: 'success', text }
    toast(armed ? 'Key sending on' : 'Key sending off', 'success')
  })
}
