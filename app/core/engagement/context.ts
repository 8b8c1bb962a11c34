import type {
  EngagementEvent,
  EngagementPayloads,
  EngagementType,
  EventFlags,
  SpotifyPublicState,
  ThrottledEventFlags,
  TtsMessage,
} from '../../contracts/engagement.ts'
import type { SocketServer } from '../../server/socket.ts'
import type { Catalog } from '../catalog/store.ts'
import type { Simulations } from './simulations.ts'
import type { ViewerRecord } from './viewers.ts'

/** Sends to every connected page. */
export type Broadcast = SocketServer['emit']

/** How the caller wants an event handled. */
export interface EngagementOptions {
  platform?: string
  /** Replayed from before the live connection opened. */
  history?: boolean
  /** A dashboard test or a simulation. */
  test?: boolean
  /** The simulation that takes the event back later. */
  simId?: string
  bypassCooldown?: boolean
  /** Chat only. False: the message is shown, but no vote, speech or song request comes of it. */
  processEffects?: boolean
  suppressTts?: boolean
  bypassTtsPermissions?: boolean
  onTtsDecision?: (decision: TtsDecision) => void
  onSpotifyCommand?: (result: object, viewer: ViewerRecord) => void
  /** Gifts only: counts at once, also within a streak. */
  final?: boolean
  /** Gifts only: the overlay that a preview is meant for. Nothing is counted. */
  overlayTest?: string
}

export interface TtsDecision {
  status: 'queued' | 'ignored'
  reason: string
}

/**
 * Other features that live on engagement events. Each is absent until its feature exists; the record is read at
 * every event, so a feature can be filled in after the engine was made.
 */
export interface EngagementFeatures {
  /** Sees an event before the pages do, so that they find the new time already set. */
  timer?: { handleEngagementEvent(event: EngagementEvent): void }
  webhooks?: { handleEngagementEvent(event: EngagementEvent): Promise<unknown> }
  streamInteractions?: { handleEngagementEvent(event: EngagementEvent): unknown }
  choosePath?: { handleTikTokChat(message: string, viewer: ViewerRecord): unknown }
  speech?: {
    /** The text to speak, or null. Reports its refusals to `onTtsDecision`. */
    shouldQueueTts(message: string, viewer: ViewerRecord, options: EngagementOptions): string | null
    /** Null when the queue is full. */
    enqueueTts(viewer: ViewerRecord, text: string): TtsMessage | null
    getQueue(): TtsMessage[]
    resetSession(): void
  }
  spotify?: {
    /** Null when the message is no song request. */
    handleChatCommand(message: string, viewer: ViewerRecord): Promise<object | null>
    getPublicState(): SpotifyPublicState
  }
}

/** What the handlers of the single events work with. */
export interface EngagementContext {
  simulations: Simulations
  /** Null when the event names nobody. */
  userFrom(raw: unknown, platform?: string): ViewerRecord | null
  catalog: Pick<Catalog, 'getGift' | 'upsertGift'>
  features: EngagementFeatures
  now(): number
  nextId(prefix: string): string
  broadcast: Broadcast
  emitEvent<Type extends EngagementType>(type: Type, payload: EngagementPayloads[Type]): void
  emitState(): void
  /** For events that come in hundreds: one snapshot for all of them a moment later. */
  emitStateSoon(): void
}

export function eventFlags({ history, test, simId }: EngagementOptions): EventFlags {
  return {
    ...(history === true && { history }),
    ...(test === true && { isTest: test }),
    ...(simId && { simId }),
  }
}

export function throttledEventFlags(options: EngagementOptions): ThrottledEventFlags {
  return { ...eventFlags(options), ...(options.bypassCooldown === true && { __testBypassCooldown: true }) }
}

/** Each feature reports its own failures; none of them may cost the streamer an event. */
export function tolerate(work: () => unknown): void {
  try {
    const result = work()
    if (result instanceof Promise) result.catch(() => {})
  } catch {}
}
