import type { TriggerAudience, TriggerKind, TriggerRule } from '../trigger-rules.ts'

/** The streamer's own alerts and webhooks, and the Screens that make them live. */

export const MAX_NAME_LENGTH = 120
export const MAX_LAYERS = 80
export const MIN_DURATION_SECONDS = 0.5
export const MAX_DURATION_SECONDS = 60
export const MAX_WEBHOOK_URL_LENGTH = 2048
export const MAX_SCREEN_COUNT = 4
export const SCREEN_LIMIT_MESSAGE =
  'You can have up to 4 Screens in Zintra. Delete one you no longer need, then make a fresh one.'
export const MAX_PICTURE_BYTES = 5 * 1024 * 1024
export const MAX_GIF_BYTES = 10 * 1024 * 1024

export const ANIMATION_BASES = [
  'fade',
  'pop',
  'zoom',
  'bounce',
  'slide-up',
  'slide-down',
  'slide-left',
  'slide-right',
] as const

export type AnimationId = `${(typeof ANIMATION_BASES)[number]}-${'in' | 'out'}`

export type LayerType = 'image' | 'avatar' | 'giftImage' | 'gif' | 'video' | 'text' | 'audio' | 'background'

export interface LayerImage {
  shape?: 'circle' | 'squircle' | 'rect'
  /** These two stand in for a missing picture; the gradient is a CSS background. */
  initials?: string
  gradient?: string
  mediaId?: string
  name?: string
  url?: string
}

export interface LayerText {
  content?: string
  font?: string
  /** Pixels on an output that is 1080 high. */
  size?: number
  color?: string
  align?: 'left' | 'center' | 'right'
  bold?: boolean
  italic?: boolean
  stroke?: boolean
  shadow?: boolean
}

export interface LayerAudio {
  /** Of a sound in the library. */
  id?: string
  name?: string
  url?: string
  source?: 'saved' | 'search' | 'upload'
  /** As it is shown. */
  duration?: string
  volume?: number
}

export interface LayerBackground {
  shape?: 'card' | 'pill' | 'burst'
  color?: string
  color2?: string
}

/** The store keeps layers as they came, so whoever reads one has a default for everything. */
export interface CreatorLayer {
  id: string
  type: LayerType
  name?: string
  visible?: boolean
  /** In percent of the stage. Sounds have no size. */
  x?: number
  y?: number
  w?: number
  h?: number
  animIn?: AnimationId
  animOut?: AnimationId
  image?: LayerImage
  text?: LayerText
  audio?: LayerAudio
  bg?: LayerBackground
  video?: { volume?: number; name?: string }
}

/** A rule as the builder writes it. A coin limit is the text of its field, or "invalid" while that holds no number. */
export interface CreatorTrigger extends Partial<Omit<TriggerRule, 'coinThreshold' | 'maxCoinThreshold'>> {
  coinThreshold?: number | string | null
  maxCoinThreshold?: number | string | null
}

interface ItemBase {
  id: string
  name: string
  savedAt: number
  /** Seconds on the Screen. */
  duration: number
  layers: CreatorLayer[]
}

/** An alert design. */
export interface CreatorOverlay extends ItemBase {
  kind?: undefined
  trigger: CreatorTrigger
  chat?: { enabled: boolean; message: string }
}

export const WEBHOOK_KIND = 'webhook'
export const WEBHOOK_STATES = ['not_tested', 'sent', 'blocked', 'failed', 'no_match'] as const

export const SUPPORTED_TRIGGER_EVENTS: readonly TriggerKind[] = [
  'join',
  'first',
  'share',
  'follows',
  'sub',
  'likes',
  'chat_command',
  'gift',
  'gift_min',
  'gift_specific',
  'shop',
]
export const SUPPORTED_WHO_FILTERS: readonly TriggerAudience[] = ['everyone', 'follower', 'sub', 'mod']

/** How the latest delivery or test ended. */
export interface WebhookStatus {
  state: (typeof WEBHOOK_STATES)[number]
  message: string
  /** ISO 8601. */
  at: string | null
}

export const NOT_TESTED: WebhookStatus = { state: 'not_tested', message: 'Not tested', at: null }

/** Has no layers. */
export interface WebhookItem extends ItemBase {
  kind: typeof WEBHOOK_KIND
  trigger: CreatorTrigger
  /** The address may hold tokens. */
  webhook: { url: string; lastStatus: WebhookStatus }
}

export type CreatorItem = CreatorOverlay | WebhookItem

/** A webhook that is saved without a status keeps the stored one, which may be newer than what a page knows. */
export type ItemToSave =
  CreatorOverlay | (Omit<WebhookItem, 'webhook'> & { webhook: { url: string; lastStatus?: WebhookStatus } })

export const isWebhookItem = (item: CreatorItem): item is WebhookItem => item.kind === WEBHOOK_KIND

/** One browser source. */
export interface CreatorScreen {
  id: string
  name: string
  /** Never changes: it is part of the address in the broadcasting software. */
  slug: string
  createdAt: number
  updatedAt: number
  /** The earliest assignment first. */
  assignedOverlayIds: string[]
}

export interface ScreenWithUrl extends CreatorScreen {
  url: string
}

export interface ScreenRenderData {
  screen: CreatorScreen
  overlays: CreatorOverlay[]
}

export interface CreatorMedia {
  id: string
  name: string
  kind: 'image' | 'gif'
  mime: string
  url: string
  createdAt: string
}

/** What `POST /creator/media/upload` answers to a form with the parts `file` and `name`. */
export interface StoredMedia extends CreatorMedia {
  status: 'ok'
  media: CreatorMedia
}

export interface CreatorApi {
  'GET /creator/overlays': () => { overlays: CreatorItem[] }
  'GET /creator/overlays/:id': () => { overlay: CreatorItem }
  'PUT /creator/overlays/:id': (body: { overlay: ItemToSave }) => { overlay: CreatorItem }
  'DELETE /creator/overlays/:id': () => { status: 'ok' }
  'GET /creator/screens': () => { screens: ScreenWithUrl[] }
  'POST /creator/screens': (body: { name: string }) => { screen: ScreenWithUrl }
  'PATCH /creator/screens/:id': (body: { name: string }) => { screen: ScreenWithUrl }
  'DELETE /creator/screens/:id': () => { status: 'ok' }
  'PUT /creator/screens/:id/overlays/:overlayId': () => { screen: ScreenWithUrl }
  'DELETE /creator/screens/:id/overlays/:overlayId': () => { status: 'ok' }
  'GET /creator/screens/:slug/render-data': () => ScreenRenderData
  'POST /creator/webhooks/:id/test': () => { status: 'ok'; webhookStatus: WebhookStatus }
}

export interface CreatorEvents {
  /** Something was saved, deleted or put on another Screen. */
  'creator-change': () => void
}

export const screenViewPath = (slug: string): string => `/creator/screens/${slug}/view`

export const mediaFilePath = (mediaId: string): string => `/creator/media/${encodeURIComponent(mediaId)}/file`

/** Empty for whatever is no id of an upload. */
export function readMediaId(value: unknown): string {
  const id = typeof value === 'string' ? value.trim().slice(0, 120) : ''
  return /^media_[\w.:-]+$/i.test(id) ? id : ''
}

/** The uploads that an item keeps alive. */
export function collectMediaIdsFromOverlay(item: Pick<CreatorItem, 'layers'> | null): Set<string> {
  const layers = Array.isArray(item?.layers) ? item.layers : []
  return new Set(layers.map(layer => readMediaId(layer?.image?.mediaId)).filter(Boolean))
}
