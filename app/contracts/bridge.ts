/**
 * Everything a page of ours can ask of the core process, and what it can be told. A line is a method of `desktopApi`,
 * the name of its channel and its signature: the page's object and the core's handlers are both made from these
 * tables. Only plain data crosses.
 */

import type { CustomizeId } from './customize-windows.ts'
import type { ExportKind, Period } from './features/analytics.ts'
import type { ReportAnswer, ReportRequest } from './features/diagnostics.ts'
import type { AnnouncementAnswer, Article, Community } from './features/news.ts'
import type { RankLookupStatus } from './features/ranks.ts'
import type { PadShortcutStatus } from './features/soundboard.ts'
import type { TikTokLoginStatus } from './features/tiktok-login.ts'
import type { UpdateStatus } from './features/updates.ts'
import type { RankLookup } from './settings/streamer-card.ts'

export interface BuildInfo {
  version: string
  commitHash: string | null
  buildTimestamp: string | null
  /** One printable name of exactly this build. */
  buildId: string
}

export interface PublicUpdateStatus extends UpdateStatus {
  currentVersion: string
  buildInfo: BuildInfo
}

export interface ConsentRecord {
  acceptedVersion: string | null
  accepted18Plus: boolean
  acceptedAt: string | null
}

export type GiftArtResult =
  { status: 'ok'; giftId: string; name: string; filePath: string } | { status: 'canceled'; name: string }

type Signature = (...args: never[]) => unknown

/** A channel's name. The signature is there for the compiler alone. */
export type Channel<Call extends Signature> = string & { readonly call?: Call }

const channel = <Call extends Signature>(name: string) => name as Channel<Call>

/** The page asks and waits for one answer. */
export const REQUESTS = {
  getMachineId: channel<() => string>('get-machine-id'),
  getAppVersion: channel<() => string>('get-app-version'),
  getBuildInfo: channel<() => BuildInfo>('build-info-get'),
  getUpdateStatus: channel<() => PublicUpdateStatus>('updates-status-get'),
  updateRendererReady: channel<() => PublicUpdateStatus>('updates-renderer-ready'),
  checkForUpdates: channel<() => PublicUpdateStatus>('updates-check'),
  downloadAndApplyUpdate: channel<() => PublicUpdateStatus>('updates-download-and-apply'),
  getAnnouncement: channel<() => AnnouncementAnswer>('news-announcement'),
  getCommunity: channel<() => Community | null>('news-community'),
  getArticles: channel<() => Article[]>('news-articles'),
  openExternal: channel<(url: string) => boolean>('open-external'),
  getConsent: channel<() => ConsentRecord>('consent-get'),
  setConsent: channel<(consent: Omit<ConsentRecord, 'acceptedAt'>) => { ok: boolean }>('consent-set'),
  saveGiftArt: channel<(giftId: string) => GiftArtResult>('save-gift-art'),
  connectTikTok: channel<() => TikTokLoginStatus>('tiktok-login-open'),
  logoutTikTok: channel<() => TikTokLoginStatus>('tiktok-login-logout'),
  getTikTokStatus: channel<() => TikTokLoginStatus>('tiktok-login-status'),
  saveDiagnosticReport: channel<(request: ReportRequest) => ReportAnswer>('diagnostics-report-save'),
  saveStatsExport: channel<(kind: ExportKind, days: Period) => string | null>('stats-export-save'),
  /** Answered once the window is on the screen. */
  openCustomize: channel<(overlay: CustomizeId) => void>('open-customize'),
  runRankLookup: channel<(lookup: RankLookup) => RankLookupStatus>('rank-lookup-run'),
  getRankLookupStatus: channel<() => RankLookupStatus>('rank-lookup-status-get'),
  syncSoundboardShortcuts:
    channel<(paused: boolean) => PadShortcutStatus[] | null>('soundboard-shortcuts-sync'),
}

/** The page says something and gets no answer. */
export const MESSAGES = {
  windowMinimize: channel<() => void>('window-minimize'),
  windowMaximize: channel<() => void>('window-maximize'),
  windowClose: channel<() => void>('window-close'),
  /** While a field waits for a new hotkey, those that are held would swallow it, and act on the show. */
  listenForHotkey: channel<(isListening: boolean) => void>('hotkey-listen'),
}

/**
 * The core tells pages something, with `push`. A line is `onThing: channel<(thing: Thing) => void>('thing')`, the
 * signature being the listener's.
 */
export const PUSHES = {
  // In alphabetical order.
  onRankLookupStatus: channel<(status: RankLookupStatus) => void>('rank-lookup-status'),
  onSoundboardTrigger: channel<(padIndex: number) => void>('soundboard-trigger'),
  onTikTokStatus: channel<(status: TikTokLoginStatus) => void>('tiktok-login-status'),
  onUpdateStatus: channel<(status: PublicUpdateStatus) => void>('updates-status'),
}

/** How an answer travels. A failure goes as its sentence, because shells put words of their own around an error. */
export type Answer = { value: unknown } | { failure: string }

type CallOf<Name> = Name extends Channel<infer Call> ? Call : never

export type DesktopRequests = {
  [Method in keyof typeof REQUESTS]: (
    ...args: Parameters<CallOf<(typeof REQUESTS)[Method]>>
  ) => Promise<ReturnType<CallOf<(typeof REQUESTS)[Method]>>>
}

export type DesktopMessages = { [Method in keyof typeof MESSAGES]: CallOf<(typeof MESSAGES)[Method]> }

export type PushName = keyof typeof PUSHES

export type PushListener<Name extends PushName> = CallOf<(typeof PUSHES)[Name]>

/** Each answers the function that unsubscribes the listener. */
export type DesktopPushes = { [Method in PushName]: (listener: PushListener<Method>) => () => void }

export type DesktopApi = DesktopRequests & DesktopMessages & DesktopPushes
