import { signal } from '@preact/signals'
import { streamInteractionsDefaults } from '../../../../../contracts/settings/stream-interactions.ts'
import { createForm } from '../../../shared/unsaved-draft.ts'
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

/** Without an interaction, a new one. */
export function openInForm(...interaction: Parameters<typeof draftOf>): void {
  form.fill(draftOf(...interaction))
  formError.value = ''
}
