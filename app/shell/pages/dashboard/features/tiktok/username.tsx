import { tiktokHandle } from '../../../../../contracts/tiktok-handle.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { createStore, useStore } from '../../../shared/store.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { createDashboardAutosave } from '../../frame/saving/autosave.ts'

const shown = (username: string) => (username ? `@${username}` : '')

/** What stands in the field, which may be ahead of the settings. Null until they were read or somebody typed. */
const field = createStore<string | null>(null)
const typed = () => tiktokHandle(field.get() ?? '')

const autosave = createDashboardAutosave({
  read: typed,
  persist: username => ask('POST /settings', { tiktokUsername: username }),
  failed: error => toast(reasonOf(error, 'Save failed'), 'error'),
})

export const tiktokUsername: DashboardModule = {
  prepareForSettingsReload: autosave.prepareForSettingsReload,
  flushAutosave: autosave.flush,
  applySettings(settings, { expectedRevision }) {
    if (autosave.canHydrate(expectedRevision)) field.set(shown(settings.tiktokUsername))
  },
}

/** The field saves by itself; the button is for whoever wants to see that it did. */
async function confirmSave(event: Event) {
  event.preventDefault()
  field.set(shown(typed()))
  try {
    await autosave.flush()
    toast('Username saved', 'success', 2800)
  } catch {
    // The autosave has told.
  }
}

export function TikTokUsernameField() {
  const value = useStore(field)
  return (
    <form class="username" onSubmit={confirmSave}>
      <label class="labelled">
        TikTok @username
        <input
          class="field"
          value={value ?? ''}
          placeholder="@yourhandle"
          maxLength={64}
          autocomplete="off"
          spellcheck={false}
          onInput={event => {
            field.set(event.currentTarget.value)
            autosave.edit()
          }}
        />
      </label>
      <button type="submit" class="button primary" disabled={value === null}>
        Save Username
      </button>
      <p class="hint">The handle in your TikTok profile's web address, not your display name.</p>
    </form>
  )
}
