import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { EVENT_SAMPLE_TIMEOUT_MS } from '#contracts/features/diagnostics.ts'
import { tolerate } from '../../tolerate.ts'
import { classifyConnectError } from '../classifier.ts'
import type { Checklist, Ending } from './checklist.ts'
import type { SelfTestAccount, SelfTestDeps, TestClient } from './deps.ts'
import { ProbeTimeoutError, withTimeout } from './probes.ts'

const ROOM_TIMEOUT_MS = 20_000
const CONNECT_TIMEOUT_MS = 20_000

function roomFound(list: Checklist): void {
  list.pass('username', 'resolved')
  list.pass('live_stream', 'room_resolved')
}

function roomNotFound(list: Checklist, code: DiagnosticCode | 'username_probe_timeout'): Ending {
  if (code === 'not_live') {
    list.pass('username', 'resolved')
    return list.stop('live_stream', 'not_testable', code, 'live_stream_required')
  }
  return list.stop('username', code.startsWith('handle_') ? 'fail' : 'inconclusive', code)
}

function connectFailed(list: Checklist, code: DiagnosticCode): Ending {
  if (!code.startsWith('ws_')) {
    return list.stop('stream_authorization', code.startsWith('sign_') ? 'fail' : 'inconclusive', code)
  }
  list.pass('stream_authorization', 'authorized')
  return list.stop('event_socket', 'fail', code)
}

async function sampleEvents(deps: SelfTestDeps, list: Checklist, client: TestClient): Promise<Ending> {
  const startedAt = deps.wallNow()
  const isReceived = await withTimeout(deps, client.firstEvent, EVENT_SAMPLE_TIMEOUT_MS).then(
    () => true,
    () => false,
  )
  const eventSampleWaitMs = Math.min(
    EVENT_SAMPLE_TIMEOUT_MS,
    Math.max(0, Math.floor(deps.wallNow() - startedAt)),
  )
  if (!isReceived) {
    return { ...list.stop('event_delivery', 'not_testable', 'event_sample_timeout'), eventSampleWaitMs }
  }
  list.pass('event_delivery', 'event_received')
  return { verdict: { state: 'pass', code: 'all_checks_passed' }, rest: 'not_run', eventSampleWaitMs }
}

async function useClient(deps: SelfTestDeps, list: Checklist, client: TestClient): Promise<Ending> {
  let roomId: string
  try {
    roomId = await withTimeout(deps, client.lookUpRoom(), ROOM_TIMEOUT_MS)
  } catch (error) {
    const isLate = error instanceof ProbeTimeoutError
    return roomNotFound(list, isLate ? 'username_probe_timeout' : classifyConnectError(error).code)
  }
  roomFound(list)

  try {
    await withTimeout(deps, client.connect(roomId), CONNECT_TIMEOUT_MS)
  } catch (error) {
    const isLate = error instanceof ProbeTimeoutError
    return connectFailed(list, isLate ? 'ws_timeout' : classifyConnectError(error).code)
  }
  list.pass('stream_authorization', 'authorized')
  list.pass('event_socket', 'websocket_open')
  return sampleEvents(deps, list, client)
}

/** One lookup, one connect and a short sample, with a client that is gone before this answers. */
export async function checkStream(
  deps: SelfTestDeps,
  list: Checklist,
  account: SelfTestAccount,
  key: string,
): Promise<Ending> {
  const client = await deps.createClient(account, key).catch(() => null)
  if (!client) return list.stop('username', 'fail', 'handle_invalid')
  try {
    return await useClient(deps, list, client)
  } finally {
    tolerate('closing the client of the self-test', client.close)
  }
}

/** The live page needs no signing. A second one beside a running show would cost too much, so it isn't tried. */
export async function checkRoomForLivePage(
  deps: SelfTestDeps,
  list: Checklist,
  username: string,
): Promise<Ending> {
  const room = await deps.checkRoom(username)
  if (!room.live) return roomNotFound(list, room.code)
  roomFound(list)
  return list.stop('stream_authorization', 'not_testable', 'live_page_in_use', 'live_page_in_use')
}
