import { compactText } from '../aliases.ts'
import { clampInteger, isRecord, isUnset, recordOf, safeLocalId, textOf } from '../readers.ts'
import { normalizeTrigger, type TriggerRule } from '../trigger-rules.ts'
import { type InteractionKey, normalizeInteractionKey } from './interaction-keys.ts'
import { type DropOptions, readOrDrop, refuse, validationError } from './validation-error.ts'

const STREAM_INTERACTION_LIMIT = 25

export interface KeystrokeAction {
  type: 'simulated_keystroke'
  key: InteractionKey
  mode: 'tap' | 'hold'
  holdMs: number
}

/** Something viewers do that presses a key on the streamer's computer. */
export interface StreamInteraction {
  id: string
  name: string
  enabled: boolean
  showInShowcase: boolean
  /** Between two presses. The trigger's own cooldown is not used. */
  cooldownSeconds: number
  trigger: TriggerRule
  action: KeystrokeAction
}

export interface StreamInteractionsSettings {
  enabled: boolean
  /** Whether keys are really pressed. Only the store's arming call changes it. */
  armed: boolean
  /** Presses keys in the way that more games notice. */
  gameCompatibilityMode: boolean
  interactions: StreamInteraction[]
}

export const streamInteractionsDefaults: StreamInteractionsSettings = {
  enabled: true,
  armed: false,
  gameCompatibilityMode: false,
  interactions: [],
}

export function normalizeStreamInteractions(
  value: unknown,
  { onDropped }: DropOptions = {},
): StreamInteractionsSettings {
  if (!isRecord(value)) refuse('streamInteractions must be an object.', onDropped)
  const section = recordOf(value)
  const given = Array.isArray(section.interactions) ? section.interactions : []
  if (given.length > STREAM_INTERACTION_LIMIT) refuse('Stream interactions are limited to 25.', onDropped)

  const ids = new Set<string>()
  const read = (interaction: unknown, index: number) => {
    const normalized = normalizeStreamInteraction(interaction, index)
    if (ids.has(normalized.id)) throw validationError(`Duplicate stream interaction id: ${normalized.id}`)
    ids.add(normalized.id)
    return normalized
  }
  return {
    enabled: section.enabled !== false,
    armed: section.armed === true,
    gameCompatibilityMode: section.gameCompatibilityMode === true,
    interactions: given
      .slice(0, STREAM_INTERACTION_LIMIT)
      .flatMap((interaction, index) => readOrDrop(() => read(interaction, index), onDropped) ?? []),
  }
}

export function normalizeStreamInteraction(value: unknown, index: number): StreamInteraction {
  if (!isRecord(value)) throw validationError(`Stream interaction ${index + 1} must be an object.`)
  const name = compactText(value.name).slice(0, 80) || `Interaction ${index + 1}`
  const { ok, trigger } = normalizeTrigger(value.trigger)
  if (!ok) throw validationError(`Stream interaction "${name}" has an invalid trigger.`)
  const ownCooldown =
    value.cooldownSeconds ?? (isRecord(value.trigger) ? value.trigger.cooldownSeconds : null)
  return {
    id: safeLocalId(value.id, `interaction-${index + 1}`),
    name,
    enabled: value.enabled !== false,
    showInShowcase: value.showInShowcase !== false,
    cooldownSeconds: clampInteger(ownCooldown ?? undefined, 1, 3600, 10),
    // One form for "any gift", so that a keystroke always waits for the end of a streak.
    trigger:
      trigger.event === 'gift'
        ? { ...trigger, event: 'gift_min', coinThreshold: 1, maxCoinThreshold: null }
        : trigger,
    action: normalizeStreamInteractionAction(value.action ?? {}),
  }
}

function normalizeStreamInteractionAction(value: unknown): KeystrokeAction {
  if (!isRecord(value)) throw validationError('Stream interaction action must be an object.')
  const type = (textOf(value.type) || 'simulated_keystroke').trim()
  if (type !== 'simulated_keystroke') {
    throw validationError(`Unsupported stream interaction action: ${type || '(blank)'}`)
  }
  return {
    type,
    key: normalizeInteractionKey([value.key, value.keyId, value.value].find(key => !isUnset(key))),
    mode: value.mode === 'hold' ? 'hold' : 'tap',
    holdMs: clampInteger(value.holdMs, 20, 1000, 100),
  }
}
