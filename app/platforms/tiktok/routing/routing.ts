import type { EventEmitter } from 'node:events'
import { createRecentKeys } from '#contracts/recent-keys.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import type { Analytics } from '#core/analytics/analytics.ts'
import type { RecordedPayload, RecordedType } from '#core/analytics/entries.ts'
import type { Battle } from '#core/battle/battle.ts'
import type { Boss } from '#core/boss/boss.ts'
import type { ChatOutbox } from '#core/chat-outbox/chat-outbox.ts'
import type { Engagement } from '#core/engagement/engagement.ts'
import type { LiveViewer } from '#core/engagement/live-records.ts'
import type { FollowReveal } from '#core/ranks/follow-reveal.ts'
import { tolerate } from '#core/tolerate.ts'
import { markHistoryEvent } from '../transports/history.ts'
import type { LiveEvents } from '../transports/live-connection.ts'
import type { LiveMessage, MessageHead } from '../transports/live-message.ts'
import { readAnnouncement } from './announcements.ts'
import { createBossRouting } from './boss.ts'
import { createEventHandlers, type FeedEvent, type FeedRecords } from './event-handlers.ts'
import { createRoomChat, type SendTikTokChat } from './room-chat.ts'
import { createSimulator } from './simulated-event.ts'
import { createSuperFanReader } from './super-fans.ts'

const MAX_LIVE_EVENT_KEYS = 500

/** What the holder of one connection knows about it, and wants to hear of it. */
export interface Feed {
  /** The streamer's handle, by which their side of a battle is found. */
  hostUsername: string
  /** Null until the room is known, while it can't be heard, and for good once this connection is dropped. */
  roomId(): string | null
  /** Under which the statistics keep this stream. */
  streamerKey(): string
  isSocketReady(): boolean
  isReplayedEvent(record: MessageHead): boolean
  onSocketOpen(): void
  /** Before the event is handled: for the replay clock and the receiving signal. */
  onFeedEvent(name: FeedEvent, record: MessageHead): void
  onStreamEnd(control: { action: number }): void
}

export interface RoutingDeps {
  readSettings(): Settings
  analytics: Pick<Analytics, 'connection' | 'ingest'>
  battle: Battle
  boss: Boss
  engagement: Engagement
  eventApi: { broadcast(event: string, data: unknown): void }
  followReveal: FollowReveal
  outbox: ChatOutbox
  sendTikTokChat?: SendTikTokChat
  /** Measures spans only. */
  monotonicNow?(): number
}

export type Routing = ReturnType<typeof createRouting>

/** Hands what a live connection delivers, over whichever transport, to the engines and the Event API. */
export function createRouting(deps: RoutingDeps) {
  const {
    readSettings,
    engagement,
    eventApi,
    outbox,
    sendTikTokChat,
    monotonicNow = () => performance.now(),
  } = deps
  let current: Feed | undefined
  const chat = createRoomChat({
    readSettings,
    outbox,
    sendTikTokChat,
    currentFeed: () => current,
    monotonicNow,
  })
  const boss = createBossRouting({ readSettings, boss: deps.boss, engagement, chat })
  const handlers = createEventHandlers({
    readSettings,
    recordAnalytics,
    battle: deps.battle,
    followReveal: deps.followReveal,
    boss,
    engagement,
    chat,
    monotonicNow,
  })

  function recordAnalytics<Type extends RecordedType>(type: Type, payload: RecordedPayload<Type>): void {
    if (!current) return
    const streamer = current.streamerKey()
    // The first event can come before the connect has answered.
    deps.analytics.connection(streamer, current.roomId(), true)
    deps.analytics.ingest(type, payload, streamer)
  }

  function route<Name extends FeedEvent>(
    feed: Feed,
    name: Name,
    record: FeedRecords[Name] & MessageHead,
  ): void {
    tolerate(`noting a live ${name}`, () => feed.onFeedEvent(name, record))
    tolerate(`a live ${name}`, () => {
      // Chat that comes ahead of the open socket is the room's backlog, whatever its time says.
      const history = feed.isReplayedEvent(record) || (name === 'chat' && !feed.isSocketReady())
      handlers[name](record, { history })
    })
    tolerate('the Event API', () => eventApi.broadcast(name, record))
  }

  /** Only some messages show badges, so the engine remembers them. A viewer without any has lost none. */
  function learnUserSignals({
    userId,
    teamMemberLevel,
    topGifterRank = 0,
    userBadges = [],
  }: LiveViewer): void {
    engagement.rememberTeamMemberLevel(userId, teamMemberLevel)
    if (userBadges.length > 0 || topGifterRank > 0) engagement.rememberTopGifterRank(userId, topGifterRank)
  }

  /** Before the connection connects. All of it ends when its listeners are removed. */
  function bindSharedFeedHandlers(connection: EventEmitter<LiveEvents>, feed: Feed): void {
    current = feed
    engagement.clearTopGifterRanks()
    // The first number that a process writes in the system's way takes it several frames: now, not at the first "!top".
    void (0).toLocaleString()
    const readNewSuperFan = createSuperFanReader()
    const liveEventKeys = createRecentKeys(MAX_LIVE_EVENT_KEYS)
    let hasBadgeFailed = false

    function handleSuperFanBanner(message: LiveMessage): void {
      const subscriber = readNewSuperFan(message)
      if (!subscriber) return
      if (feed.isReplayedEvent(message.record)) markHistoryEvent(subscriber)
      connection.emit('subscribe', subscriber)
    }

    function handleAnnouncement(message: LiveMessage): void {
      const announcement = readAnnouncement(message, feed.hostUsername)
      if (!announcement || !liveEventKeys.add(announcement.key)) return
      const options = { platform: 'tiktok', history: feed.isReplayedEvent(message.record) }
      engagement.handle(announcement.type, announcement, options)
    }

    const messageSteps = Object.entries({
      'super fan banner': handleSuperFanBanner,
      'live event': handleAnnouncement,
    })

    connection.on('websocketConnected', () => tolerate('noting the open socket', () => feed.onSocketOpen()))
    for (const name of Object.keys(handlers) as FeedEvent[])
      connection.on(name, (record: FeedRecords[FeedEvent]) => route(feed, name, record))
    connection.on('decodedData', message => {
      for (const [what, step] of messageSteps) {
        try {
          step(message)
        } catch {
          console.warn(`[TIKTOK] ${what} failed reason=parse-error`)
        }
      }
    })
    connection.on('rawUser', user => {
      try {
        learnUserSignals(user)
      } catch {
        if (!hasBadgeFailed) console.warn('[TIKTOK] badge read failed reason=decode-error')
        hasBadgeFailed = true
      }
    })
    connection.on('streamEnd', control => tolerate('the end of the stream', () => feed.onStreamEnd(control)))
  }

  return {
    bindSharedFeedHandlers,
    simulateBossCommand: boss.simulateBossCommand,
    simulateEvent: createSimulator(engagement, handlers),
  }
}
