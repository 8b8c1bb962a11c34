import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import type { Clock } from '../../clock.ts'

export interface SelfTestAccount {
  username: string
  openId: string
  manualKey: string
  session: { sessionId: string; ttTargetIdc: string } | null
}

/** A live client of the test's own. Its methods fail with errors that the classifier can read. */
export interface TestClient {
  lookUpRoom(): Promise<string>
  /** Resolves once the event socket is open. */
  connect(roomId: string): Promise<unknown>
  /** Resolves with the first live event, also one that comes while the connect is settling. */
  firstEvent: Promise<void>
  /** Ends every request and the socket. */
  close(): void
}

/** All that the self-test has of the outside. Nothing here touches the main connection. */
export interface SelfTestDeps extends Clock {
  readAccount(): SelfTestAccount
  /** What the main connection reports. Once that has changed, an earlier result speaks of trouble that may be over. */
  mainSignal(): string
  publicFetch: typeof fetch
  backendFetch: typeof fetch
  /** Null while there is no backend to ask. */
  backendBase(): string | null
  tiktokSite(): string
  /** Whether a signed-in live page could carry the stream: there is a browser, and the page isn't failing. */
  canUseLivePage(): boolean
  getSignApiKey(request: {
    tiktokOpenId: string
    tiktokUsername: string
    fetchImpl: typeof fetch
  }): Promise<string | null>
  createClient(account: SelfTestAccount, signApiKey: string): Promise<TestClient>
  /** The lookup that takes no key, as the live page's attempts make it. */
  checkRoom(username: string): Promise<{ live: true } | { live: false; code: DiagnosticCode }>
}
