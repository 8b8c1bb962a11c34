import { computed, signal } from '@preact/signals'
import { type DiagnosticCode, isDiagnosticCode } from '#contracts/diagnostic-codes.ts'
import type { ConnectionSetup } from '#contracts/features/diagnostics.ts'
import type { PlatformEvents } from '#contracts/features/platforms.ts'
import { ask } from '../../../shared/local-server.ts'
import { addLog, type LogType } from '../../frame/activity/activity-log.tsx'
import { badgeOf, type Feed, type Login } from './badge.ts'
import { getTikTokDiagnosticCopy } from './code-copy.ts'

export const login = signal<Login>({ connected: false, state: 'unknown' })
export const feed = signal<Feed | null>(null)
export const setup = signal<ConnectionSetup>({ hasOwnKey: false, hasBackend: false })
/** As it is saved. */
export const username = signal('')

export const badge = computed(() =>
  badgeOf({ login: login.value, feed: feed.value, setup: setup.value, username: username.value }),
)

export async function loadSetup(): Promise<void> {
  // The top bar says when the server is away, and this is asked again once it is back.
  setup.value = await ask('GET /diagnostics/setup').catch(() => setup.value)
}

/** Nothing is broken, so their lines aren't red. */
const CALM_CODES: DiagnosticCode[] = [
  'not_live',
  'stream_ended',
  'identity_pending',
  'session_pair_pending',
  'room_unknown',
]

/** The code is the same before any login was begun, and then none is unfinished. */
export const isLoginToCome = (code: Feed['code']) =>
  code === 'identity_pending' && !login.value.connected && !login.value.hasBegun

function formatTikTokActivity({ state, code }: Feed): [string, LogType] {
  if (state === 'connected') return ['TikTok connected', 'connect']
  if (isLoginToCome(code)) return ['TikTok login needed', '']
  if (code) {
    const isCalm = state === 'awaiting-live' || CALM_CODES.includes(code)
    const { sentence } = getTikTokDiagnosticCopy(code, setup.value, login.value.connected)
    return [`TikTok: ${sentence}`, isCalm ? '' : 'disconnect']
  }
  if (state === 'joining') return ['TikTok joining your stream', '']
  if (state === 'awaiting-live') return ['TikTok waiting for stream', '']
  return [state === 'reconnecting' ? 'TikTok reconnecting' : 'TikTok disconnected', 'disconnect']
}

/** A reconnect loop repeats its status every few seconds; only a change is worth a line. */
export const handlePlatformStatus: PlatformEvents['platform-status'] = status => {
  if (status.platform !== 'tiktok') return
  const { connected, state, detail, receiving } = status
  const next: Feed = {
    state,
    code: !connected && isDiagnosticCode(detail) ? detail : null,
    receiving,
  }
  if (next.state !== feed.value?.state || next.code !== feed.value.code) addLog(...formatTikTokActivity(next))
  feed.value = next
}
