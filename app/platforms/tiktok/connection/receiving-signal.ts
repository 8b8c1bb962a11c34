import type { ConnectionHistory } from '#core/diagnostics/connection-history.ts'
import type { FeedEvent } from '../routing/event-handlers.ts'
import { flatCreateTimeMs, HISTORY_GRACE_MS, isHistoryEvent, isMissedEvent } from '../transports/history.ts'
import type { MessageHead } from '../transports/live-message.ts'

const REPLAY_CLOCK_TRUST_MS = 10_000

interface ReceivingSignalDeps {
  history: Pick<ConnectionHistory, 'record' | 'event'>
  wallNow(): number
  /** While the transport can't mark its replays itself. */
  checksAge(): boolean
  onFirstEvent(): void
}

/** Whether one connection really delivers, and which of its events are old. */
export function createReceivingSignal({ history, wallNow, checksAge, onFirstEvent }: ReceivingSignalDeps) {
  let isSocketReady = false
  let isReceiving = false
  /** When the socket opened. Null while the age of an event tells nothing. */
  let replayReferenceMs: number | null = null

  function observeReplayClock(record: MessageHead): void {
    const createdAt = replayReferenceMs === null ? null : flatCreateTimeMs(record)
    if (createdAt === null || Math.abs(wallNow() - createdAt) <= REPLAY_CLOCK_TRUST_MS) return
    replayReferenceMs = null
    console.warn('[TIKTOK] replay age check off for this connection: local clock differs from TikTok time')
  }

  function markEventReceived(): void {
    history.event()
    if (isReceiving) return
    isReceiving = true
    history.record('first_event', { stage: 'event_delivery' })
    onFirstEvent()
  }

  return {
    isSocketReady: () => isSocketReady,
    isReceiving: () => isReceiving,

    onSocketOpen(): void {
      if (isSocketReady) return
      isSocketReady = true
      history.record('socket_open', { stage: 'event_socket' })
      replayReferenceMs = wallNow()
    },

    /** The next event counts as the first again. */
    onSilence(): void {
      isReceiving = false
    },

    onFeedEvent(name: FeedEvent, record: MessageHead): void {
      if (isHistoryEvent(record)) return
      // Chat is what a room replays most, so an old line says nothing about our clock.
      if (name !== 'chat' && checksAge() && !isMissedEvent(record)) observeReplayClock(record)
      if (isSocketReady) markEventReceived()
    },

    isReplayedEvent(record: MessageHead): boolean {
      if (isHistoryEvent(record)) return true
      if (replayReferenceMs === null || !checksAge() || isMissedEvent(record)) return false
      const createdAt = flatCreateTimeMs(record)
      return createdAt !== null && replayReferenceMs - createdAt > HISTORY_GRACE_MS
    },
  }
}
