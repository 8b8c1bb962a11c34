import { compactText } from '#contracts/aliases.ts'
import { hasBlockedKey } from '#contracts/blocked-keys.ts'
import {
  type CreatorItem,
  type CreatorLayer,
  type CreatorOverlay,
  MAX_DURATION_SECONDS,
  MAX_LAYERS,
  MAX_NAME_LENGTH,
  MAX_WEBHOOK_URL_LENGTH,
  MIN_DURATION_SECONDS,
  NOT_TESTED,
  SUPPORTED_TRIGGER_EVENTS,
  SUPPORTED_WHO_FILTERS,
  WEBHOOK_KIND,
  WEBHOOK_STATES,
  type WebhookItem,
  type WebhookStatus,
} from '#contracts/features/creator.ts'
import { choice, isRecord, isUnset, type JsonRecord, readNumber, textOf } from '#contracts/readers.ts'
import { normalizeTrigger, type TriggerRule } from '#contracts/trigger-rules.ts'

const KIB = 1024
const MAX_BYTES = { item: 220 * KIB, layers: 160 * KIB, webhook: 16 * KIB, trigger: 8 * KIB, chat: 8 * KIB }
const MEMBERS = new Set([
  'id',
  'name',
  'savedAt',
  'duration',
  'trigger',
  'chat',
  'layers',
  'kind',
  'type',
  'webhook',
])

type CommonMembers = Pick<CreatorItem, 'id' | 'name' | 'savedAt' | 'duration'>

const fits = (value: unknown, maxBytes: number) => Buffer.byteLength(JSON.stringify(value)) <= maxBytes

function isRecordWithin(value: unknown, maxBytes: number): value is JsonRecord {
  return isRecord(value) && fits(value, maxBytes)
}

function isLayerList(value: unknown): value is CreatorLayer[] {
  return Array.isArray(value) && value.length <= MAX_LAYERS && fits(value, MAX_BYTES.layers)
}

/** The id of an item or a Screen; empty if it is none. */
export function safeId(value: unknown): string {
  const id = textOf(value).trim()
  return /^[\w-]{1,64}$/.test(id) ? id : ''
}

/** Empty if it can't be used. */
export function cleanName(value: unknown): string {
  const name = compactText(value)
  return name.length <= MAX_NAME_LENGTH ? name : ''
}

function sanitizeWebhookStatus(value: unknown): WebhookStatus {
  if (!isRecord(value)) return NOT_TESTED
  const state = choice(value.state, WEBHOOK_STATES, 'not_tested')
  const message = value.message || (state === 'not_tested' ? NOT_TESTED.message : '')
  return { state, message: compactText(message).slice(0, 160), at: textOf(value.at).slice(0, 80) || null }
}

/** Null unless a webhook can have this trigger. */
export function readWebhookTrigger(value: unknown): TriggerRule | null {
  const { trigger } = normalizeTrigger(value)
  const isSupported =
    trigger && SUPPORTED_TRIGGER_EVENTS.includes(trigger.event) && SUPPORTED_WHO_FILTERS.includes(trigger.who)
  return isSupported ? trigger : null
}

function readCommonMembers(input: JsonRecord): CommonMembers | null {
  const id = safeId(input.id)
  const name = cleanName(input.name)
  const savedAt = readNumber(input.savedAt) ?? -1
  const duration = readNumber(input.duration) ?? 0
  const isSound =
    id && name && savedAt >= 0 && duration >= MIN_DURATION_SECONDS && duration <= MAX_DURATION_SECONDS
  return isSound ? { id, name, savedAt, duration } : null
}

function readWebhook(input: JsonRecord, common: CommonMembers, storedStatus: unknown): WebhookItem | null {
  const { webhook, layers = [] } = input
  const trigger = readWebhookTrigger(input.trigger)
  if (!trigger || !isRecordWithin(webhook, MAX_BYTES.webhook) || !isLayerList(layers)) return null
  const url = textOf(webhook.url).trim()
  if (url.length > MAX_WEBHOOK_URL_LENGTH) return null
  const lastStatus = sanitizeWebhookStatus(webhook.lastStatus || webhook.status || storedStatus)
  return { ...common, kind: WEBHOOK_KIND, trigger, webhook: { url, lastStatus }, layers: [] }
}

function readDesign(input: JsonRecord, common: CommonMembers): CreatorOverlay | null {
  const { trigger, chat, layers } = input
  if ('webhook' in input || !isLayerList(layers)) return null
  return { ...common, trigger, ...(chat !== undefined && { chat }), layers } as CreatorOverlay
}

/**
 * The item to store, or null. Of a design's trigger and layers only the size is looked at. A webhook that comes
 * without a status keeps `storedStatus`.
 */
export function validateOverlay(
  input: unknown,
  expectedId: string,
  storedStatus?: WebhookStatus,
): CreatorItem | null {
  // Depth first: measuring something that nests without end would exhaust the stack.
  if (hasBlockedKey(input) || !isRecordWithin(input, MAX_BYTES.item)) return null
  if (Object.keys(input).some(member => !MEMBERS.has(member))) return null
  const common = readCommonMembers(input)
  if (common?.id !== expectedId) return null

  const { trigger, chat = {} } = input
  if (!isRecordWithin(trigger, MAX_BYTES.trigger) || !isRecordWithin(chat, MAX_BYTES.chat)) return null
  if (!isUnset(trigger.maxCoinThreshold) && !normalizeTrigger(trigger).ok) return null

  const kind = compactText(input.kind || input.type).toLowerCase() || 'overlay'
  if (kind === WEBHOOK_KIND) return readWebhook(input, common, storedStatus)
  return kind === 'overlay' ? readDesign(input, common) : null
}
