import {
  type CreatorItem,
  type CreatorOverlay,
  isWebhookItem,
  type WebhookItem,
} from '#contracts/features/creator.ts'
import { Button } from '../../../../shared/controls/button.tsx'
import { ask, requireOk } from '../../../../shared/local-server.ts'
import { testWebhookRecord } from '../saved/items.ts'
import { screenOf } from '../saved/screens.ts'
import { outcomeOf, type TestState, useTest } from '../use-test.ts'
import { buildTestBody, TRIGGER_TEST_TYPE } from './test-event.ts'
import { webhookStatusText } from './texts.ts'

const OVERLAY_LABELS: Record<TestState, string> = {
  idle: 'Test',
  firing: '…',
  ok: '✓ Fired',
  blocked: 'No Screen',
  err: '✗ Error',
}
const WEBHOOK_LABELS = { ...OVERLAY_LABELS, ok: 'Sent', blocked: 'Blocked', err: 'Failed' }

function WebhookTest({ item }: { item: WebhookItem }) {
  const { state, run } = useTest(async () => outcomeOf(await testWebhookRecord(item.id)))
  return (
    <Button
      once
      small
      class={`is-${state}`}
      title={webhookStatusText(item.webhook.lastStatus)}
      disabled={state === 'firing'}
      onClick={run}
    >
      {WEBHOOK_LABELS[state]}
    </Button>
  )
}

function OverlayTest({ item: { id, trigger } }: { item: CreatorOverlay }) {
  const type = trigger.event && TRIGGER_TEST_TYPE[trigger.event]
  const { state, run } = useTest(async () => {
    if (!screenOf(id)) return 'blocked'
    requireOk(await ask('POST /engagement/test/:type', { type: type! }, buildTestBody(trigger)))
    return 'ok'
  })
  const cooldown = `Live cooldown: ${Number(trigger.cooldownSeconds) || 10}s`
  function title() {
    if (trigger.event === 'shop') return 'Shop trigger testing not supported yet'
    if (!screenOf(id)) return 'Assign this overlay to a Screen first'
    return `${state === 'ok' ? 'Fired' : 'Test this overlay'} · ${cooldown}`
  }
  return (
    <Button
      once
      small
      class={`is-${state}`}
      title={title()}
      disabled={!type || state === 'firing'}
      onClick={run}
    >
      {OVERLAY_LABELS[state]}
    </Button>
  )
}

export function TestButton({ item }: { item: CreatorItem }) {
  return isWebhookItem(item) ? <WebhookTest item={item} /> : <OverlayTest item={item} />
}
