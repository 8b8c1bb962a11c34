import { isInert } from '#contracts/engagement.ts'
import { buildTokenMap, type TokenMap } from '#contracts/event-tokens.ts'
import { matchesEvent, matchesWho, type TriggerEvent } from '#contracts/trigger-matcher.ts'
import type { TriggerRule } from '#contracts/trigger-rules.ts'

type TriggerMismatch = 'event-mismatch' | 'role-mismatch' | 'not-first'

export type TriggerMatch =
  | { matched: true; reason: 'matched'; trigger: TriggerRule; event: TriggerEvent; tokens: TokenMap }
  | { matched: false; reason: TriggerMismatch; trigger: TriggerRule; event: TriggerEvent }

/**
 * Decides for the timer, the webhooks and the keystroke interactions whether an event fires a rule. Gifts count
 * once, when their streak has ended.
 */
export function createMatcher() {
  /** By audience and viewer, the event that was the viewer's first activity. */
  const firstActivity = new Map<string, string | undefined>()

  /**
   * Several rules ask about the same event, and all must hear the same answer. Replays, tests and simulations
   * leave a viewer's first activity to the live event that is still to come.
   */
  function isFirst(rule: TriggerRule, { payload }: TriggerEvent): boolean {
    if (isInert(payload)) return true
    const viewer = payload.user!
    const key = [rule.who, rule.topGifterCount, viewer.platform, viewer.id || viewer.username].join(':')
    if (!firstActivity.has(key)) firstActivity.set(key, payload.id)
    return firstActivity.get(key) === payload.id
  }

  function refusal(rule: TriggerRule, event: TriggerEvent): TriggerMismatch | null {
    if (!matchesEvent(rule, event, { requireFinalGift: true })) return 'event-mismatch'
    if (!matchesWho(rule, event)) return 'role-mismatch'
    if (rule.event === 'first' && !isFirst(rule, event)) return 'not-first'
    return null
  }

  return {
    matchTrigger(trigger: TriggerRule, event: TriggerEvent): TriggerMatch {
      const reason = refusal(trigger, event)
      if (reason) return { matched: false, reason, trigger, event }
      return { matched: true, reason: 'matched', trigger, event, tokens: buildTokenMap(event) }
    },

    /** A new session begins: everybody's next activity is their first. */
    forgetViewers(): void {
      firstActivity.clear()
    },
  }
}

export type Matcher = ReturnType<typeof createMatcher>
