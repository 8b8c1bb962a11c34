import type { Settings } from '../../../contracts/settings/settings.ts'
import { postJson, ServerError } from '../shared/local-server.ts'
import { createStore, useStore } from '../shared/store.ts'
import { createDashboardAutosave } from './autosave.ts'
import type { DashboardModule } from './module.ts'
import { toast } from './toast.ts'

/** The room lookup tells upper from lower case, so the handle is kept in the form that TikTok itself uses. */
export function normalizeTikTokUsername(value: string): string {
  return value.trim().replace(/^@+/, '').toLowerCase()
}

const shown = (username: string) => (username ? `@${username}` : '')

/** What stands in the field, which may be ahead of the settings. */
const field = createStore('')
let announceNextSave = false

const autosave = createDashboardAutosave({
  read: () => normalizeTikTokUsername(field.get()),
  persist: username => postJson('/settings', { tiktokUsername: username }),
  accepted() {
    if (announceNextSave) toast('Username saved', 'success', 2800)
    announceNextSave = false
  },
  failed(error) {
    announceNextSave = false
    toast((error instanceof ServerError && error.message) || 'Save failed', 'error')
  },
})

export const tiktokUsername: DashboardModule = {
  prepareForSettingsReload: autosave.prepareForSettingsReload,
  flushAutosave: autosave.flush,
  applySettings(settings: Settings, { expectedRevision }) {
    if (autosave.canHydrate(expectedRevision)) field.set(shown(settings.tiktokUsername))
  },
}

export function TikTokUsernameField() {
  const value = useStore(field)

  function save(event: Event) {
    event.preventDefault()
    announceNextSave = true
    field.set(shown(normalizeTikTokUsername(value)))
    autosave.edit(true)
  }

  return (
    <form class="username" onSubmit={save}>
      <label>
        TikTok @username
        <input
          class="field"
          value={value}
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
      <button type="submit" class="button primary">
        Save Username
      </button>
      <p class="hint">The handle in your TikTok profile's web address, not your display name.</p>
    </form>
  )
}
