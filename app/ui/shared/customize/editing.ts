import { computed, signal } from '@preact/signals'
import type { PageSettings } from '#contracts/features/settings.ts'
import { isRecord, recordOf } from '#contracts/readers.ts'
import type { SettingsPatch } from '#contracts/settings/settings.ts'
import { ask, reasonOf, requireOk } from '../local-server.ts'

/** What a window edits, and how that lies in the settings. */
export interface DraftSource<Draft> {
  defaults: Draft
  /** Asked again at each save. */
  read(settings: PageSettings): Draft
  /** `stored` was read just before, `unedited` from it; `draft` is the latter with the edits of this window in it. */
  write(draft: Draft, stored: PageSettings, unedited: Draft): SettingsPatch
  onLoad?(draft: Draft): void
  /** For a window whose "Reset" keeps something. */
  reset?(draft: Draft): Draft
  /** For a window with its own words for settings that it could not read. */
  explainUnreadable?(failure: unknown): string
  /** For a window with its own words for a failed save. */
  explainFailure?(failure: unknown): string
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** What was edited since `read`, laid over what is stored `now`: a card, a tool or another window may have saved too. */
function withEdits(now: unknown, read: unknown, edited: unknown): unknown {
  if (isSame(edited, read)) return now
  if (!isRecord(now) || !isRecord(read) || !isRecord(edited)) return edited
  const keys = new Set([...Object.keys(now), ...Object.keys(edited)])
  return Object.fromEntries([...keys].map(key => [key, withEdits(now[key], read[key], edited[key])]))
}

/**
 * The working copy of a customize window. Nothing is stored before `save`, and nothing can be saved before the stored
 * look has been read: a form full of defaults would wipe it.
 */
export function createEditing<Draft>(source: DraftSource<Draft>) {
  const draft = signal(source.defaults)
  const phase = signal<'loading' | 'unreadable' | 'ready' | 'saving'>('loading')
  const problem = signal('')
  const unedited = signal(source.defaults)

  return {
    draft,
    phase,
    problem,
    isEdited: computed(() => !isSame(draft.value, unedited.value)),
    /** "Reset" does so too, in windows that don't show the switch. */
    turnsOverlayOn: computed(
      () => recordOf(unedited.value).enabled === false && recordOf(draft.value).enabled === true,
    ),

    async load(): Promise<void> {
      phase.value = 'loading'
      problem.value = ''
      try {
        unedited.value = source.read(await ask('GET /settings'))
        draft.value = unedited.value
        phase.value = 'ready'
        source.onLoad?.(draft.value)
      } catch (failure) {
        problem.value =
          source.explainUnreadable?.(failure) ??
          'Your saved look could not be read, so nothing can be saved yet.'
        phase.value = 'unreadable'
      }
    },

    reset(): void {
      draft.value = source.reset?.(draft.value) ?? source.defaults
    },

    discard(): void {
      draft.value = unedited.value
    },

    /** Whether it is stored. If not, `problem` says why. */
    async save(): Promise<boolean> {
      if (phase.value !== 'ready') return false
      phase.value = 'saving'
      problem.value = ''
      try {
        const stored = await ask('GET /settings')
        const now = source.read(stored)
        const edited = withEdits(now, unedited.value, draft.value) as Draft
        requireOk(await ask('POST /settings', source.write(edited, stored, now)))
        draft.value = edited
        unedited.value = edited
        return true
      } catch (failure) {
        problem.value = source.explainFailure?.(failure) ?? reasonOf(failure, 'Save failed')
        return false
      } finally {
        phase.value = 'ready'
      }
    },
  }
}

export type Editing<Draft> = ReturnType<typeof createEditing<Draft>>
