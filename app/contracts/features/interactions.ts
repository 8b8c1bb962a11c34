import type { GiftInfo } from '../engagement.ts'
import type { InteractionKey } from '../settings/interaction-keys.ts'
import type {
  KeystrokeAction,
  StreamInteraction,
  StreamInteractionsSettings,
} from '../settings/stream-interactions.ts'
import type { TriggerKind, TriggerRule } from '../trigger-rules.ts'

export const STANDARD_BACKEND = 'windows-sendinput'
export const COMPATIBILITY_BACKEND = 'autoit-send'
export type InputBackend = typeof STANDARD_BACKEND | typeof COMPATIBILITY_BACKEND

export type CompatibilityObstacle = 'windows-only' | 'unsupported-architecture' | 'compatibility-unavailable'

/** Why a press that was waiting is no longer wanted. */
export type Cancellation = 'disarmed' | 'configuration-changed'

export type PressFailure =
  | Cancellation
  | CompatibilityObstacle
  | 'compatibility-error'
  | 'compatibility-rejected'
  | 'executor-error'
  | 'executor-failed'
  | 'executor-unavailable'
  | 'key-release-failed'
  | 'key-release-recovered'
  | 'os-rejected'
  | 'queue-full'
  | 'timeout'
  | 'unsupported-key'

export type PressOutcome = 'sent' | PressFailure

export interface InputCapabilities {
  platform: string
  standardAvailable: boolean
  gameCompatibilityAvailable: boolean
  gameCompatibilityReason: 'available' | CompatibilityObstacle
}

interface Firing {
  id: string
  name: string
  /** Replayed and simulated events count as live here; `test` is the dashboard's two buttons. */
  source: 'live' | 'test'
  timestamp: number
}

export interface InteractionFired extends Firing {
  trigger: { event: TriggerKind; label: string }
  action: KeystrokeAction & { keyLabel: string }
  user: { username: string; displayName: string }
  gift: GiftInfo | null
}

export interface InteractionExecution extends Firing {
  status: 'sent' | 'failed'
  reason: PressOutcome
  backend: InputBackend
  action: { key: InteractionKey; keyLabel: string; holdMs: number }
}

export interface InteractionsEvents {
  'stream-interaction-fired': (fired: InteractionFired) => void
  'stream-interaction-execution': (execution: InteractionExecution) => void
}

type Shown = { status: 'ok'; interaction: InteractionFired }
type Pressed = Shown & { execution: InteractionExecution }

export interface InteractionsApi {
  'GET /stream-interactions/capabilities': () => InputCapabilities
  'POST /stream-interactions/output': (body: { armed: boolean; requestVersion: number }) => {
    status: 'ok'
    applied: boolean
    /** The highest that was ever applied: what a request that was not must go above. */
    latestRequestVersion: number
    streamInteractions: StreamInteractionsSettings
  }
  'POST /stream-interactions/test': (body?: { id?: string }) => Shown
  'POST /stream-interactions/test/:id': () => Shown
  'POST /stream-interactions/execute-test': (body?: { id?: string; delayMs?: number }) => Pressed
  'POST /stream-interactions/execute-test/:id': (body?: { delayMs?: number }) => Pressed
}

export function activeInteractions({
  enabled,
  interactions,
}: StreamInteractionsSettings): StreamInteraction[] {
  return enabled ? interactions.filter(interaction => interaction.enabled) : []
}

export function showcaseInteractions(section: StreamInteractionsSettings): StreamInteraction[] {
  return activeInteractions(section).filter(interaction => interaction.showInShowcase)
}

const KEY_LABELS: Partial<Record<InteractionKey, string>> = {
  space: 'Space',
  enter: 'Enter',
  backspace: 'Backspace',
  delete: 'Delete',
  arrowup: 'Arrow Up',
  arrowdown: 'Arrow Down',
  arrowleft: 'Arrow Left',
  arrowright: 'Arrow Right',
}

export const keyLabel = (key: InteractionKey): string => KEY_LABELS[key] ?? key.toUpperCase()

const atLeastOne = (threshold = 1) => Math.max(1, Math.floor(threshold))

const TRIGGER_LABELS: Partial<Record<TriggerKind, (rule: TriggerRule) => string>> = {
  gift_specific: rule =>
    `Gift: ${(rule.specificGift || rule.specificGiftId || 'Specific gift').slice(0, 80)}`,
  gift_min: rule => `Gift coins ${atLeastOne(rule.coinThreshold)}+`,
  likes: rule => `${atLeastOne(rule.likeThreshold)}+ likes`,
  chat_command: rule => rule.command || 'Chat command',
  follows: () => 'Follow',
  share: () => 'Share',
  sub: () => 'Subscription',
}

export const triggerLabel = (rule: TriggerRule): string => TRIGGER_LABELS[rule.event]?.(rule) ?? rule.event
