import {
  type EngagementState,
  type FollowsBaseline,
  SNAPSHOT_SETTINGS,
  type SpotifyPublicState,
  type TtsMessage,
} from '#contracts/engagement.ts'
import { clamp } from '#contracts/readers.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { computeGoals, type Goal, normalizeGoals } from './goals.ts'
import { MAX_ROWS } from './ranking.ts'
import type { Session } from './session.ts'

const PUBLIC_RECENT_GIFTS = 8
const DEFAULT_ROWS = 10

/** What snapshots need of the settings, in the form they need it. */
interface SettingsView {
  goals: Goal[]
  leaderboardRows: number
  sections: EngagementState['settings']
}

function viewOf(settings: Settings): SettingsView {
  const sections = SNAPSHOT_SETTINGS.map(name => [name, settings[name] ?? {}])
  return {
    goals: normalizeGoals(settings.goalsOverlay?.goals, settings.goalOverlay),
    leaderboardRows: Math.floor(
      clamp(settings.leaderboardsOverlay?.limit || DEFAULT_ROWS, 1, MAX_ROWS, DEFAULT_ROWS),
    ),
    sections: Object.fromEntries(sections),
  }
}

/**
 * Settings change a few times an evening, snapshots are built a hundred times a second. While something else holds the
 * file, as virus scanners do, the show goes on with the settings of the moment before.
 */
export function createSettingsReader(readSettings: () => Settings): () => SettingsView {
  let settings: Settings | undefined
  let view: SettingsView
  return () => {
    try {
      const current = readSettings()
      if (current !== settings) view = viewOf(current)
      settings = current
    } catch (error) {
      if (!settings) throw error
    }
    return view
  }
}

interface Sources {
  startedAt: number
  session: Session
  follows: FollowsBaseline
  settings: SettingsView
  ttsQueue: TtsMessage[]
  spotify: SpotifyPublicState
}

/** Sent to every page after almost every event, so it carries what pages draw and nothing that grows with the room. */
export function assemblePublicState(sources: Sources): EngagementState {
  const { startedAt, session, follows, settings, ttsQueue, spotify } = sources
  const rows = settings.leaderboardRows
  return {
    startedAt,
    counters: { ...session.counters },
    baselines: { follows },
    giftCounts: Object.fromEntries(session.giftCounts),
    giftsSeen: [...session.giftsSeen.values()].filter(gift => gift.count > 0),
    recentGifts: session.recentGifts.slice(-PUBLIC_RECENT_GIFTS),
    giftHighlights: session.giftHighlights,
    leaderboards: {
      gifters: session.gifters.top(rows),
      likes: session.likers.top(rows),
      streaks: session.streaks.top(rows),
    },
    goals: computeGoals(settings.goals, session.counters, follows),
    chat: session.chat,
    ttsQueue,
    spotify,
    settings: settings.sections,
  }
}
