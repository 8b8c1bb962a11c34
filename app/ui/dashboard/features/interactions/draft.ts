import { withPlainPrefix } from '#contracts/command-text.ts'
import type { InteractionKey } from '#contracts/settings/interaction-keys.ts'
import {
  normalizeStreamInteraction,
  type StreamInteraction,
} from '#contracts/settings/stream-interactions.ts'
import {
  CHAT_COMMAND_PREFIXES,
  MOST_LIKES_AT_ONCE,
  type TriggerKind,
  type TriggerRule,
} from '#contracts/trigger-rules.ts'

/** What stands in the form. */
export interface Draft extends Omit<StreamInteraction, 'trigger' | 'action'> {
  key: InteractionKey
  holdMs: number
  event: TriggerKind
  giftName: string
  /** Empty until a gift of the catalog is chosen. */
  giftId: string
  coinThreshold: number
  likeThreshold: number
  command: string
  /** For what the form doesn't show, such as who may set it off. */
  storedTrigger?: TriggerRule
}

let newIds = 0

export function draftOf(saved?: StreamInteraction): Draft {
  const trigger = saved?.trigger
  const { specificGift = '', specificGiftId = '' } = trigger?.event === 'gift_specific' ? trigger : {}
  return {
    id: saved?.id ?? `interaction-${Date.now()}-${++newIds}`,
    name: saved?.name ?? '',
    enabled: saved?.enabled ?? true,
    showInShowcase: saved?.showInShowcase ?? true,
    cooldownSeconds: saved?.cooldownSeconds ?? 10,
    key: saved?.action.key ?? 'space',
    holdMs: saved?.action.holdMs ?? 100,
    event: trigger?.event ?? 'gift_specific',
    giftName: specificGift || specificGiftId,
    giftId: specificGiftId || specificGift,
    coinThreshold: trigger?.coinThreshold || 30,
    likeThreshold: trigger?.likeThreshold || MOST_LIKES_AT_ONCE,
    command: trigger?.command || '!jump',
    storedTrigger: trigger,
  }
}

const SHOWN_FIELDS: Partial<Record<TriggerKind, (draft: Draft) => Partial<TriggerRule>>> = {
  gift_specific({ giftId, giftName }) {
    if (!giftId || !giftName) throw new Error('Choose a gift from the catalog.')
    return { specificGift: giftName, specificGiftId: giftId }
  },
  gift_min({ coinThreshold, storedTrigger }) {
    // An upper bound that the minimum has passed would refuse every save, and there is no field to mend it in.
    const highest = storedTrigger?.maxCoinThreshold ?? null
    return { coinThreshold, maxCoinThreshold: highest !== null && highest >= coinThreshold ? highest : null }
  },
  likes: ({ likeThreshold }) => ({ likeThreshold }),
  chat_command(draft) {
    const command = withPlainPrefix(draft.command).trim()
    const isCommand = CHAT_COMMAND_PREFIXES.includes(command.charAt(0)) && /\S/.test(command.charAt(1))
    if (!isCommand) throw new Error('Command must start with !, ., /, or -.')
    return { command }
  },
}

/** Throws what the streamer has to mend first. */
export function readFormInteraction(draft: Draft): StreamInteraction {
  const { event, storedTrigger, key, holdMs } = draft
  if (!draft.name.trim()) throw new Error('Name is required.')
  const trigger = { ...storedTrigger, event, ...SHOWN_FIELDS[event]?.(draft) }
  return normalizeStreamInteraction({ ...draft, trigger, action: { key, holdMs } }, 0)
}
