import { computed, signal } from '@preact/signals'
import type { PageSettings } from '../../../../contracts/features/settings.ts'
import type { SettingsPatch } from '../../../../contracts/settings/settings.ts'
import { ask, reasonOf } from '../local-server.ts'

/** What a window edits, and how that lies in the settings. */
export interface DraftSource<Draft> {
  defaults: Draft
  read(settings: PageSettings): Draft
  /** `stored` is read just before, so that a window can keep what another one has saved meanwhile. */
  write(draft: Draft, stored: PageSettings): SettingsPatch
  /** For a window whose "Reset" keeps something. */
  reset?(draft: Draft): Draft
}

/**
 * The working copy of a customize window. Nothing is stored before `save`, and nothing can be saved before the stored
 * look has been read: a form full of defaults would wipe it.
 */
export function createEditing<Draft>(source: DraftSource<Draft>) {
  const draft = signal(source.defaults)
  const phase = signal<'loading' | 'unreadable' | 'ready' | 'saving'>('loading')
  const refusal = signal('')

  return {
    draft,
    phase,
    problem: computed(() =>
      phase.value === 'unreadable'
        ? 'Your saved look could not be read, so nothing can be saved yet.'
        : refusal.value,
    ),

    async load(): Promise<void> {
      phase.value = 'loading'
      try {
        draft.value = source.read(await ask('GET /settings'))
        phase.value = 'ready'
      } catch {
        phase.value = 'unreadable'
      }
    },

    reset(): void {
      draft.value = source.reset?.(draft.value) ?? source.defaults
    },

    /** Whether it is stored. If not, `problem` says why. */
    async save(): Promise<boolean> {
      if (phase.value !== 'ready') return false
      phase.value = 'saving'
      refusal.value = ''
      try {
        await ask('POST /settings', source.write(draft.value, await ask('GET /settings')))
        return true
      } catch (failure) {
        refusal.value = reasonOf(failure, 'Save failed')
        return false
      } finally {
        phase.value = 'ready'
      }
    },
  }
}

export type Editing<Draft> = ReturnType<typeof createEditing<Draft>>
