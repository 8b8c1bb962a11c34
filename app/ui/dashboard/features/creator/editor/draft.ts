import { computed, signal } from '@preact/signals'
import type { CreatorOverlay } from '#contracts/features/creator.ts'
import { shortId } from '../short-id.ts'
import { DEFAULT_TRIGGER, designTriggerError } from '../trigger/trigger.ts'
import { createLayerStack } from './layer-stack.ts'
import { readStored } from './read-stored.ts'

export const UNTITLED = 'Untitled overlay'
/** Off: nothing sends it yet. */
const DEFAULT_CHAT = { enabled: false, message: '{username} just joined the stream' }

/** The design that is open, beside the version of it that the server is known to hold. */
export function createDraft(opened: CreatorOverlay | undefined) {
  // One id for every attempt: a first save whose answer got lost must not leave a twin behind.
  const id = opened?.id ?? shortId()
  const stack = createLayerStack(readStored(opened?.layers ?? []))
  const duration = signal(opened?.duration ?? 5)
  const trigger = signal({ ...DEFAULT_TRIGGER, ...readStored(opened?.trigger) })
  const chat = signal({ ...DEFAULT_CHAT, ...readStored(opened?.chat) })
  const scene = computed(() => ({
    layers: stack.layers.value,
    duration: duration.value,
    trigger: trigger.value,
    chat: chat.value,
  }))
  const stored = signal(opened)
  const untouched = signal(JSON.stringify(scene.value))

  async function save(name: string, store: (overlay: CreatorOverlay) => Promise<unknown>): Promise<void> {
    const problem = designTriggerError(trigger.value)
    if (problem) throw new Error(problem)
    const sent = scene.value
    const overlay = { id, name, savedAt: Date.now(), ...sent }
    await store(overlay)
    stack.forgetDeletedMedia(stored.value?.layers ?? [], sent.layers)
    stored.value = overlay
    untouched.value = JSON.stringify(sent)
  }

  return {
    stack,
    duration,
    trigger,
    chat,
    name: computed(() => stored.value?.name || UNTITLED),
    isStored: computed(() => stored.value !== undefined),
    isEdited: computed(() => JSON.stringify(scene.value) !== untouched.value),
    save,
  }
}

export type Draft = ReturnType<typeof createDraft>
