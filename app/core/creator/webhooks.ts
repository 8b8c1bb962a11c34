import { isInert } from '#contracts/engagement.ts'
import type { TokenMap } from '#contracts/event-tokens.ts'
import { isWebhookItem, type WebhookItem, type WebhookStatus } from '#contracts/features/creator.ts'
import { textOf } from '#contracts/readers.ts'
import type { TriggerEvent } from '#contracts/trigger-matcher.ts'
import type { TriggerRule } from '#contracts/trigger-rules.ts'
import { renderWebhookUrl } from '#contracts/webhook-address.ts'
import type { Clock } from '../clock.ts'
import type { Matcher } from '../rules/matcher.ts'
import { tolerate } from '../tolerate.ts'
import type { OverlayStore } from './overlays.ts'
import type { ScreenStore } from './screens.ts'
import { readWebhookTrigger } from './validate.ts'
import { buildTestEvent } from './webhook-test-event.ts'

export const DEFAULT_TIMEOUT_MS = 1200

type Outcome = Omit<WebhookStatus, 'at'>

interface WebhookDeps extends Clock {
  overlays: OverlayStore
  screens: ScreenStore
  matcher: Matcher
  fetch: typeof fetch
}

/** Lets live events call tools on the streamer's own computer: one GET a match, with no queue and no second try. */
export function createWebhooks({
  overlays,
  screens,
  matcher,
  fetch,
  wallNow,
  setTimeout,
  clearTimeout,
}: WebhookDeps) {
  /** Read once after every change, so that an event costs the same however much is stored. */
  let live: Array<{ item: WebhookItem; trigger: TriggerRule }> | undefined

  function liveWebhooks() {
    live ??= screens.assignedWebhookOverlays().flatMap(item => {
      const trigger = readWebhookTrigger(item.trigger)
      return trigger ? [{ item, trigger }] : []
    })
    return live
  }

  async function sendLocalWebhook(url: string): Promise<Outcome> {
    const abort = new AbortController()
    const timer = setTimeout(() => abort.abort(), DEFAULT_TIMEOUT_MS)
    try {
      // A redirect could lead away from this computer.
      const { status, body } = await fetch(url, { redirect: 'manual', signal: abort.signal })
      tolerate("dropping a webhook's answer", () => body?.cancel())
      const state = status >= 200 && status < 400 ? 'sent' : 'failed'
      return { state, message: `Local webhook returned HTTP ${status}.` }
    } catch {
      const message = abort.signal.aborted ? 'Local webhook timed out.' : 'Could not reach local webhook.'
      return { state: 'failed', message }
    } finally {
      clearTimeout(timer)
    }
  }

  function record({ id }: WebhookItem, outcome: Outcome): WebhookStatus {
    const status = { ...outcome, at: new Date(wallNow()).toISOString() }
    overlays.updateWebhookStatus(id, status)
    return status
  }

  async function fire(item: WebhookItem, tokens: TokenMap): Promise<WebhookStatus> {
    const address = renderWebhookUrl(textOf(item.webhook?.url), tokens)
    return record(
      item,
      address.ok ? await sendLocalWebhook(address.url) : { state: 'blocked', message: address.reason },
    )
  }

  return {
    /** Only webhooks that are on a Screen are live. The requests have begun when this returns. */
    handleEngagementEvent(event: TriggerEvent): void {
      if (isInert(event.payload)) return
      for (const { item, trigger } of liveWebhooks()) {
        const match = matcher.matchTrigger(trigger, event)
        if (match.matched) tolerate(`the webhook ${item.id}`, () => fire(item, match.tokens))
      }
    },

    /** Null if there is no such webhook. */
    async testWebhook(id: string): Promise<WebhookStatus | null> {
      const item = overlays.getOverlay(id)
      if (!item || !isWebhookItem(item)) return null
      const trigger = readWebhookTrigger(item.trigger)
      if (!trigger) return record(item, { state: 'blocked', message: 'Webhook trigger is not supported.' })
      const match = matcher.matchTrigger(trigger, buildTestEvent(trigger))
      if (match.matched) return fire(item, match.tokens)
      return record(item, { state: 'no_match', message: 'Webhook test event did not match the trigger.' })
    },

    forgetLiveWebhooks(): void {
      live = undefined
    },
  }
}
