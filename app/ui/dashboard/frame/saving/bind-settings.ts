import { signal } from '@preact/signals'
import type { PageSettings } from '#contracts/features/settings.ts'
import { isRecord } from '#contracts/readers.ts'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import type { SettingsHooks } from '../module.ts'
import { createDashboardAutosave } from './autosave.ts'

/** Some keys of a section; a list or a single value is replaced whole. */
type Change<Value> = Value extends readonly unknown[] ? Value : Partial<Value>

export interface SettingsBinding<Value> extends SettingsHooks {
  /** With the edits so far; the defaults until it is known. A component that reads it is drawn again when it changes. */
  readonly value: Value
  readonly isKnown: boolean
  /** Shows at once and is saved after a pause. */
  edit(change: Change<Value>): void
  /** For a control: `<Switch label="Read chat aloud" {...tts.field('enabled')} />`. */
  field<Key extends keyof Value>(
    key: Key,
  ): { value: Value[Key]; onChange(value: Value[Key]): void; disabled: boolean }
  /** Saves now and answers whether every edit is on disk. The streamer has been told of a failure. */
  save(): Promise<boolean>
}

/** For a section that has a route of its own, which takes it whole. */
interface OwnRoute<Value> {
  persist(whole: Value): Promise<unknown>
  /** What the streamer is told when that fails. */
  failure: string
}

const laidOver = (base: unknown, change: unknown) =>
  isRecord(base) && isRecord(change) ? { ...base, ...change } : change

/** One entry of the settings, saving by itself. It loads once it stands in its module's `settings`. */
export function bindSettings<Name extends keyof PageSettings>(
  name: Name,
  ownRoute?: OwnRoute<PageSettings[Name]>,
): SettingsBinding<PageSettings[Name]> {
  return bind(name, settings => settings[name], ownRoute)
}

function bind<Value>(
  name: keyof PageSettings,
  read: (settings: PageSettings) => Value,
  ownRoute?: OwnRoute<Value>,
): SettingsBinding<Value> {
  const current = signal(read(defaultSettings))
  const isKnown = signal(false)
  /** Only this is sent, so that what a customize window has saved in the same section stays. */
  let unsaved: unknown

  const autosave = createDashboardAutosave({
    read: () => unsaved,
    persist: change => ownRoute?.persist(current.value) ?? ask('POST /settings', { [name]: change }),
    accepted() {
      unsaved = undefined
    },
    failed: error => toast(ownRoute?.failure ?? reasonOf(error, 'Save failed'), 'error'),
  })

  function edit(change: unknown): void {
    // A list or section built on the defaults would replace what the streamer has stored.
    if (!isKnown.value && typeof change === 'object') {
      toast('Could not load settings', 'error')
      return
    }
    unsaved = laidOver(unsaved, change)
    current.value = laidOver(current.value, change) as Value
    isKnown.value = true
    void autosave.edit()
  }

  return {
    get value() {
      return current.value
    },
    get isKnown() {
      return isKnown.value
    },
    edit,
    field: key => ({
      value: current.value[key],
      onChange: value => edit({ [key]: value }),
      disabled: !isKnown.value,
    }),
    save: () =>
      autosave.flush().then(
        () => true,
        () => false,
      ),
    prepareForSettingsReload: autosave.prepareForSettingsReload,
    flushAutosave: autosave.flush,
    applySettings(settings, { expectedRevision }) {
      if (!autosave.canHydrate(expectedRevision)) return
      current.value = read(settings)
      isKnown.value = true
    },
    applyUpdate(update) {
      const pushed = update[name]
      if (pushed === undefined) return
      // What a customize window saves meanwhile lies beneath edits that are still on their way to the disk.
      current.value = (unsaved === undefined ? pushed : laidOver(pushed, unsaved)) as Value
    },
  }
}
