import { signal } from '@preact/signals'
import { failureText } from './in-turn.ts'

type Loading = { state: 'unasked' | 'loading' | 'loaded' } | { state: 'failed'; reason: string }

/** Whether the lists of items and Screens say what the server holds. */
export const loading = signal<Loading>({ state: 'unasked' })

export function failLoading(error: unknown): void {
  loading.value = { state: 'failed', reason: failureText(error, 'Zintra is not answering.') }
}
