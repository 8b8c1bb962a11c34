import type { EventEmitter } from 'node:events'
import type { PlatformStatus } from '#contracts/features/platforms.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { isBackendConfigured, resolveBackendBase } from '#core/backend-fetch.ts'
import { type Clock, completeClock } from '#core/clock.ts'
import type { SelfTestAccount, SelfTestDeps, TestClient } from '#core/diagnostics/selftest/deps.ts'
import { FETCH_TIMEOUT_MS } from '#core/diagnostics/selftest/probes.ts'
import { createSelfTest } from '#core/diagnostics/selftest/selftest.ts'
import { liveAddresses } from './addresses.ts'
import { readAccount } from './connection/account.ts'
import { createLiveClient, findLiveRoom } from './live-client.ts'
import type { RoomLookups } from './room-lookups.ts'

const EULER_TIMEOUT_MS = 8000
/** The client has no event for a subscription. */
const EVENT_SAMPLE_EVENTS = ['chat', 'like', 'follow', 'gift', 'share', 'member', 'roomUser']

async function createClient(
  { username, session }: SelfTestAccount,
  signApiKey: string,
  lookups: RoomLookups,
): Promise<TestClient> {
  const abort = new AbortController()
  lookups.lookAnew()
  const client = await createLiveClient(username, {
    signApiKey,
    session,
    lookups,
    signal: abort.signal,
    // Each wait has a limit of its own, so that the verdict names the one that hangs.
    timeLimits: { requestMs: FETCH_TIMEOUT_MS, signingMs: EULER_TIMEOUT_MS, handshakeMs: EULER_TIMEOUT_MS },
  })
  client.options.fetchRoomInfoOnConnect = false
  const events = client as unknown as EventEmitter

  return {
    lookUpRoom: () => findLiveRoom(client),
    connect: roomId => client.connect(roomId),
    firstEvent: new Promise(resolve => {
      for (const kind of EVENT_SAMPLE_EVENTS) events.once(kind, () => resolve())
    }),
    close() {
      events.removeAllListeners()
      abort.abort()
    },
  }
}

interface Options
  extends Partial<Clock>,
    Pick<SelfTestDeps, 'getSignApiKey' | 'canUseLivePage' | 'checkRoom'> {
  readSettings(): Settings
  getStatus(): PlatformStatus | null
  /** The main connection's, which is to look anew as well. */
  lookups: RoomLookups
  fetch: typeof fetch
  publicFetch: typeof fetch
}

/** The self-test over the real client, the real addresses and the streamer's account. */
export function createTikTokSelfTest({ readSettings, getStatus, lookups, fetch, ...options }: Options) {
  return createSelfTest({
    ...options,
    ...completeClock(options),
    readAccount: () => readAccount(readSettings()),
    mainSignal: () => `${getStatus()?.state} ${getStatus()?.detail}`,
    backendFetch: fetch,
    backendBase: () => (isBackendConfigured() ? resolveBackendBase() : null),
    tiktokSite: () => liveAddresses().site,
    createClient: (account, signApiKey) => createClient(account, signApiKey, lookups),
  })
}
