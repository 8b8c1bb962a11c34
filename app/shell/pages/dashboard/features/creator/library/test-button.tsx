import {
  type CreatorItem,
  type CreatorOverlay,
  isWebhookItem,
  type WebhookItem,
} from '../../../../../../contracts/features/creator.ts'
import { Button } from '../../../../shared/controls/button.tsx'
import { ask, requireOk } from '../../../../shared/local-server.ts'
import { testWebhookRecord } from '../saved/items.ts'
import { outcomeOf, type TestState, useTest } from '../use-test.ts'
import { buildTestBody, TRIGGER_TEST_TYPE } from './test-event.ts'
import { webhookStatusText } from './texts.ts'

const OVERLAY_LABELS: Record<TestState, string> = {
  idle: 'Test',
  firing: '…',
  ok: '✓ Fired',
  blocked: 'Blocked',
  err: '✗ Error',
}
const WEBHOOK_LABELS = { ...OVERLAY_LABELS, ok: 'Sent', err: 'Failed' }

function WebhookTest({ item }: { item: WebhookItem }) {
  const { state, run } = useTest(async () => outcomeOf(await testWebhookRecord(item.id)))
  return (
    <Button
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

function OverlayTest({ item: { trigger } }: { item: CreatorOverlay }) {
  const type = trigger.event && TRIGGER_TEST_TYPE[trigger.event]
  const { state, run } = useTest(async () => {
    requireOk(await ask('POST /engagement/test/:type', { type: type! }, buildTestBody(trigger)))
    return 'ok'
  })
  const cooldown = `Live cooldown: ${Number(trigger.cooldownSeconds) || 10}s`
  const title =
    trigger.event === 'shop'
      ? 'Shop trigger testing not supported yet'
      : `${state === 'ok' ? 'Fired' : 'Test this overlay. It counts until you reset the session'} · ${cooldown}`
  return (
    <Button small class={`is-${state}`} title={title} disabled={!type || state === 'firing'} onClick={run}>
      {OVERLAY_LABELS[state]}
    </Button>
  )
}

export function TestButton({ item }: { item: CreatorItem }) {
  return isWebhookItem(item) ? <WebhookTest item={item} /> : <OverlayTest item={item} />
}
