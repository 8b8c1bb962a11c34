/*
 * Turns an engagement event into queued sounds by finding the usable rules of its kind, narrowing
 * them by viewer and trigger, and passing the survivors to playRule. There the combo cap, the
 * combo's gate and the cooldowns are checked in that order before the queue is asked, and outcomes
 * go to the activity log. Gifts take their own path, since one rule at most answers a gift, and it
 * may play several times as a combo grows. Rules and sound names are replaced as a whole by
 * applySettings, and queued jobs look them up again by rule id.
 */
import type {
  EngagementPayloads,
  EngagementType,
  GiftPayload,
  LikePayload,
  PublicViewer,
} from '#contracts/engagement.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import { tiktokHandle } from '#contracts/tiktok-handle.ts'
import type { AvailableKind } from '../kinds.ts'
import type { ActivityLog, LogSubject } from './activity-log.ts'
import { createCooldowns } from './cooldowns.ts'
import { isWithin, pickGiftRule } from './gift-rules.ts'
import { comparableId } from './names.ts'
import type { SoundQueue, SoundQueueJob } from './queue.ts'
import { createRepeats, type GiftCombo } from './repeats.ts'

interface RuleEngineOptions {
  queue: Pick<SoundQueue, 'enqueue'>
  log: ActivityLog
  /** Monotonic, in milliseconds. */
  monotonicNow(): number
  random(): number
}

/** What a rule is played for. A battle has no viewer. */
interface Occasion {
  user?: PublicViewer
  label?: string
}

const nameOf = (user?: PublicViewer) =>
  user ? (user.displayName || user.username || 'Viewer').slice(0, 40) : ''

function acceptsViewer({ trigger }: SoundAlertRule, user?: PublicViewer): boolean {
  if (!('usernames' in trigger) || trigger.usernames.length === 0) return true
  return trigger.usernames.includes(tiktokHandle(user?.username ?? ''))
}

const likeSignature = (rule?: SoundAlertRule) =>
  rule?.trigger.kind === 'like' && `${rule.trigger.likeMode}|${rule.trigger.likeThreshold}`

/** Decides which rules an event fires and how often, and queues their sounds. */
export function createRuleEngine({ queue, log, monotonicNow, random }: RuleEngineOptions) {
  let rules = new Map<string, SoundAlertRule>()
  let soundNames = new Map<string | null, string>()
  /** By rule, the milestone at which the likes stand. */
  const likeBuckets = new Map<string, number>()
  const cooldowns = createCooldowns(monotonicNow)
  const repeats = createRepeats(monotonicNow)

  // A null soundId fails here too, because soundNames is keyed by library ids; this is what lets
  // jobFor assert that the id is present.
  const isUsable = (rule: SoundAlertRule) => rule.enabled && soundNames.has(rule.sound.soundId)
  const usableRules = (...kinds: AvailableKind[]) =>
    [...rules.values()].filter(rule => kinds.some(kind => kind === rule.trigger.kind) && isUsable(rule))

  function jobFor({ id, sound: { soundId } }: SoundAlertRule, failed: () => void): SoundQueueJob {
    return {
      soundId: soundId!,
      // Compares with the soundId captured at queueing, so a job whose rule has since been
      // deleted, disabled or given another sound is dropped instead of playing the old one.
      live() {
        const latest = rules.get(id)
        return latest?.sound.soundId === soundId && isUsable(latest)
      },
      level: () => (rules.get(id)?.sound.volume ?? 0) / 100,
      failed,
    }
  }

  function capPlays(rule: SoundAlertRule, wanted: number, combo: GiftCombo, subject: LogSubject): number {
    const { comboMode, maxPlaysPerCombo } = rule.limits
    if (comboMode !== 'each' || maxPlaysPerCombo === 0) return wanted
    // With a cap of 5, 4 plays already counted and 3 wanted, left is 1: the cap is logged once for
    // the combo and 1 play goes on. If the cap was lowered in mid-combo, left can be negative,
    // which playRule treats like 0.
    const left = maxPlaysPerCombo - (combo.plays.get(rule.id) ?? 0)
    if (left < wanted && !combo.capLogged) {
      combo.capLogged = true
      log.missed(subject, 'combo_cap')
    }
    return Math.min(wanted, left)
  }

  /** Answers how many the queue took. */
  function enqueuePlays(rule: SoundAlertRule, plays: number, subject: LogSubject): number {
    // Filled in below within the same synchronous run, so it holds the real row by the time an
    // audio error or a stall calls the job's failed callback.
    let row = 0
    const job = jobFor(rule, () => {
      log.takeBackPlay(row)
      log.missed(subject, 'unavailable')
    })
    let queued = 0
    // Stops at the first refusal. If 5 plays are wanted and the queue takes 3, the log gets one
    // miss and a row for 3 plays, and 3 is returned.
    for (; queued < plays; queued++) {
      const result = queue.enqueue(job)
      if (result === 'queued') continue
      log.missed(subject, result)
      break
    }
    if (queued > 0) row = log.played(subject, queued)
    return queued
  }

  function playRule(
    rule: SoundAlertRule,
    { user, label = '' }: Occasion,
    wanted = 1,
    combo?: GiftCombo,
  ): void {
    const sound = soundNames.get(rule.sound.soundId) ?? ''
    const subject = { ruleId: rule.id, kind: rule.trigger.kind, who: nameOf(user), label, sound }
    const plays = combo ? capPlays(rule, wanted, combo, subject) : wanted
    // Undefined for a single event and for a combo this rule has not yet been decided for; only
    // then are the cooldowns asked.
    const gate = combo?.gates.get(rule.id)
    if (plays <= 0 || gate === 'blocked') return

    const viewer = user ? comparableId(user) : ''
    // An allowed combo skips this check, or the stamp from its own first play would block its
    // later steps.
    const cooldown = !gate && cooldowns.block(rule, viewer)
    if (cooldown) {
      combo?.gates.set(rule.id, 'blocked')
      log.missed(subject, cooldown)
      return
    }

    const queued = enqueuePlays(rule, plays, subject)
    // Leaves before the stamp and the gate, so a full queue costs no cooldown and the combo's next
    // step may try again.
    if (queued === 0) return
    if (!gate) cooldowns.stamp(rule, viewer)
    combo?.gates.set(rule.id, 'allowed')
    combo?.plays.set(rule.id, (combo.plays.get(rule.id) ?? 0) + queued)
  }

  /** Gifts aside, every rule that matches plays. */
  function dispatch(
    kind: AvailableKind,
    occasion: Occasion,
    matches?: (rule: SoundAlertRule) => boolean,
  ): void {
    for (const rule of usableRules(kind)) {
      // The viewer test must stay first, because matching a like also moves the rule's milestone.
      // A like from a viewer the rule doesn't accept therefore leaves the milestone where it was.
      if (acceptsViewer(rule, occasion.user) && (matches?.(rule) ?? true)) playRule(rule, occasion)
    }
  }

  function dispatchOnce(kind: AvailableKind, user: PublicViewer): void {
    const viewer = comparableId(user)
    // Viewers without a comparable id can't be told apart, so their events are dispatched without
    // the repeat check. For the others, even a suppressed repeat renews the time from which the
    // window is measured.
    if (!viewer || !repeats.seenRecently(`${kind}|${viewer}`)) dispatch(kind, { user })
  }

  function dispatchLevel(kind: AvailableKind, { user, level }: { user: PublicViewer; level: number }): void {
    const matches = ({ trigger }: SoundAlertRule) =>
      'minLevel' in trigger && isWithin(level, trigger.minLevel, trigger.maxLevel)
    dispatch(kind, { user, label: `Level ${level}` }, matches)
  }

  function dispatchChest({ user, diamondCount }: { user: PublicViewer; diamondCount: number }): void {
    const matches = ({ trigger }: SoundAlertRule) =>
      'diamondsMin' in trigger && isWithin(diamondCount, trigger.diamondsMin, trigger.diamondsMax)
    dispatch('treasure_chest', { user, label: `${diamondCount} diamonds` }, matches)
  }

  function likeMatches({ id, trigger }: SoundAlertRule, { count, total }: LikePayload): boolean {
    if (trigger.kind !== 'like') return false
    if (trigger.likeMode === 'burst') return count >= trigger.likeThreshold
    // With a threshold of 100, going from 250 to 301 moves the bucket from 2 to 3 and plays; a
    // jump on to 620 gives 6 and still plays only once. The bucket moves even if a cooldown then
    // blocks the sound, so that milestone isn't made up later.
    const bucket = Math.floor(total / trigger.likeThreshold)
    const before = likeBuckets.get(id) ?? 0
    // Also when it has fallen: the next stream begins at zero.
    likeBuckets.set(id, bucket)
    return bucket > before
  }

  function handleGift(payload: GiftPayload): void {
    // Runs before any rule is looked up, so the combo's count advances even when no rule takes the
    // gift.
    const step = repeats.advanceCombo(payload)
    if (!step) return
    const { user, gift, isFinal } = payload
    const giftRules = usableRules('gift', 'any_gift')
    const candidates = giftRules.filter(rule => acceptsViewer(rule, user))
    const winner = pickGiftRule(candidates, payload, random)
    if (winner) {
      // For steps of 1, 3 and a final 3, added is 1, 2 and 0, so 'each' plays 1, then 2, then
      // nothing. Other modes play once, on the final step.
      const plays = winner.limits.comboMode === 'each' ? step.added : Number(isFinal)
      if (plays > 0) playRule(winner, { user, label: gift.name }, plays, step.combo)
    } else if (isFinal && giftRules.length > 0) {
      log.missed({ ruleId: null, kind: 'gift', who: nameOf(user), label: gift.name, sound: '' }, 'no_match')
    }
  }

  /** Null: no alert is for it. */
  const reactions: { [Type in EngagementType]: ((payload: EngagementPayloads[Type]) => void) | null } = {
    chat: null,
    like: payload => dispatch('like', { user: payload.user }, rule => likeMatches(rule, payload)),
    follow: ({ user }) => dispatchOnce('follow', user),
    share: ({ user }) => dispatchOnce('share', user),
    join: ({ user }) => dispatchOnce('join', user),
    roomUser: null,
    subscribe: ({ user }) => dispatchOnce('subscribe', user),
    gift: handleGift,
    gifterLevelUp: payload => dispatchLevel('gifter_level_up', payload),
    fanLevelUp: payload => dispatchLevel('fan_level_up', payload),
    battleStart: () => dispatch('battle_start', {}),
    battleEnd: ({ outcome }) => dispatch(`battle_${outcome}`, {}),
    pinnedComment: ({ user }) => dispatch('pinned_comment', { user }),
    treasureChest: dispatchChest,
  }

  function handleEngagementEvent<Type extends EngagementType>(event: {
    type: Type
    payload: EngagementPayloads[Type]
  }): void {
    reactions[event.type]?.(event.payload)
  }

  return {
    handleEngagementEvent,

    applySettings({ soundAlerts, soundLibrary }: Pick<Settings, 'soundAlerts' | 'soundLibrary'>): void {
      const before = rules
      rules = new Map(soundAlerts.rules.map(rule => [rule.id, rule]))
      soundNames = new Map(soundLibrary.map(sound => [sound.id, sound.name]))
      for (const id of likeBuckets.keys()) {
        // A bucket counts in units of its threshold, so it is dropped when the like mode or
        // threshold changes or the rule is gone. Other edits, such as volume, keep it.
        if (likeSignature(rules.get(id)) !== likeSignature(before.get(id))) likeBuckets.delete(id)
      }
    },

    // Cooldown stamps and recently seen events are kept, so a new session doesn't lift a running
    // cooldown.
    resetSession(): void {
      likeBuckets.clear()
      repeats.endCombos()
    },
  }
}
