import { withPlainPrefix } from '#contracts/command-text.ts'
import type { TtsRefusal } from '#contracts/features/tts.ts'
import { isStreamer, isUserAllowed, teamLevelStatus } from '#contracts/viewer-roles.ts'
import type { EngagementOptions } from '../../engagement/context.ts'
import type { ViewerRecord } from '../../engagement/viewers.ts'
import { specialUserFor, type TtsConfig } from './config.ts'
import { prepareSpokenText } from './spoken-text.ts'

const LONGEST_COOLDOWN_MS = 3_600_000

export interface Candidate {
  /** Trimmed, and not empty. */
  comment: string
  viewer: ViewerRecord
  options: EngagementOptions
}

/** Undefined for a line that never asked to be read: nobody needs to hear why it wasn't. */
type Verdict = { text: string } | { reason: TtsRefusal } | undefined

function pickText({ commentFilter, spam }: TtsConfig, line: string): Verdict {
  const comment = withPlainPrefix(line)
  if (spam.filterCommands && comment.startsWith('!')) {
    return commentFilter === 'all' ? { reason: 'command-filtered' } : undefined
  }
  if (commentFilter === 'all') return { text: line }
  if (commentFilter !== 'dot' || !comment.startsWith('.')) return undefined
  const text = comment.slice(1).trim()
  return text ? { text } : { reason: 'empty-trigger' }
}

function refusalOf(config: TtsConfig, viewer: ViewerRecord): TtsRefusal | undefined {
  const special = specialUserFor(config, viewer)
  if (special) return special.allowed ? undefined : 'blocked'
  const { permissions } = config
  if (isUserAllowed(viewer, permissions)) return undefined
  const level = permissions.teamMembers && viewer.isTeamMember ? teamLevelStatus(viewer, permissions) : 'ok'
  return level === 'ok' ? 'not-allowed' : `team-level-${level}`
}

/** Decides whether a chat line is read aloud, and in which words. */
export function createAdmission(monotonicNow: () => number) {
  /** Oldest first. */
  const lastTtsAt = new Map<string, number>()

  function stamp(key: string): void {
    lastTtsAt.delete(key)
    for (const [other, at] of lastTtsAt) {
      if (monotonicNow() - at < LONGEST_COOLDOWN_MS) break
      lastTtsAt.delete(other)
    }
    lastTtsAt.set(key, monotonicNow())
  }

  function shouldQueueTts(
    { comment, viewer, options }: Candidate,
    config: TtsConfig,
    streamer: string,
  ): Verdict {
    if (!config.enabled || options.suppressTts) return undefined
    const picked = pickText(config, comment)
    if (!picked || 'reason' in picked) return picked

    const isExempt = options.bypassTtsPermissions || isStreamer(viewer, streamer)
    const reason = isExempt ? undefined : refusalOf(config, viewer)
    if (reason) return { reason }

    const spoken = prepareSpokenText(picked.text, config.spam, config.language)
    if ('reason' in spoken) return spoken

    // Last, so that a line which is refused anyway doesn't use up the viewer's turn.
    const key = `${viewer.platform}:${viewer.id}`
    const waited = monotonicNow() - (lastTtsAt.get(key) ?? Number.NEGATIVE_INFINITY)
    const cooldown = config.spam.userCooldown * 1000
    if (cooldown > 0 && waited < cooldown) return { reason: 'cooldown' }
    stamp(key)
    return spoken
  }

  return { shouldQueueTts, forgetViewers: () => lastTtsAt.clear() }
}
