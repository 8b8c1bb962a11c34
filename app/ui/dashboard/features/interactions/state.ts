import { signal } from '@preact/signals'
import {
  type StreamInteraction,
  streamInteractionsDefaults,
} from '#contracts/settings/stream-interactions.ts'
import { createForm, openOver } from '../../../shared/unsaved-draft.ts'
import { leadToForm } from '../../frame/lead-to-form.ts'
import { draftOf } from './draft.ts'

/** The section as the server last confirmed it. Whether keys are sent is `output.ts`'s to know. */
export type Config = Omit<typeof streamInteractionsDefaults, 'armed'>

export const confirmed = signal<Config>(streamInteractionsDefaults)

/** A save sends the whole list, so none may start before the list has been read. */
export const isLoaded = signal(false)

/** Saves and output changes under way. */
export const pending = signal(0)

export const form = createForm(draftOf())
export const formError = signal('')
export const status = signal<{ text: string; tone: 'neutral' | 'success' | 'failure' } | null>(null)

export const findSaved = (id: string) => confirmed.value.interactions.find(saved => saved.id === id)

export async function whilePending(work: () => Promise<void>): Promise<void> {
  pending.value++
  try {
    await work()
  } finally {
    pending.value--
  }
}

export const nameInForm = () => form.value.name.trim() || 'New interaction'

export function openInForm(...interaction: Parameters<typeof draftOf>): void {
  form.fill(draftOf(...interaction))
  formError.value = ''
}

/** From the list, over whatever is being edited. Without an interaction, a new one. */
export function pickInteraction(saved?: StreamInteraction): void {
  openOver(form, nameInForm, () => openInForm(saved))
  leadToForm('.keys-form input')
}
