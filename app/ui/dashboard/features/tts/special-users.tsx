import { useState } from 'preact/hooks'
import { normalizeSpecialUsers, SPECIAL_USER_LIMIT, type TtsSpecialUser } from '#contracts/settings/tts.ts'
import { isTikTokHandle, tiktokHandle } from '#contracts/tiktok-handle.ts'
import { Button } from '../../../shared/controls/button.tsx'
import type { Option } from '../../../shared/controls/options.ts'
import { Select } from '../../../shared/controls/select.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { Checkbox } from '../../../shared/controls/toggles.tsx'
import { editNow, tts, voices } from './state.ts'
import { ENGINE_NAMES, voiceOptionLabel } from './voice-labels.ts'

/** The page knows the voices of one language only, so it takes every name for one. */
const readSpecialUsers = () => normalizeSpecialUsers(tts.value.specialUsers, { isKnownVoice: Boolean })

function voiceOptions(chosen: string): Option<string>[] {
  const options = [
    { value: 'default', label: 'Default voice' },
    ...voices.value.list.map(voice => ({
      value: voice.id,
      label: voiceOptionLabel(voice) + (voice.engine ? ` (${ENGINE_NAMES[voice.engine]} · online)` : ''),
    })),
  ]
  return options.some(({ value }) => value === chosen)
    ? options
    : [...options, { value: chosen, label: chosen }]
}

function replace({ username }: TtsSpecialUser, next: TtsSpecialUser[]): void {
  editNow({ specialUsers: readSpecialUsers().flatMap(user => (user.username === username ? next : user)) })
}

function Row({ user }: { user: TtsSpecialUser }) {
  const name = `@${user.username}`
  return (
    <li class={user.allowed ? '' : 'tts-special-row--blocked'}>
      <b title={name}>{name}</b>
      <Checkbox
        label="Allowed"
        value={user.allowed}
        onChange={allowed => replace(user, [{ ...user, allowed }])}
      />
      <Select
        label={`Voice for ${name}`}
        hideLabel
        disabled={!user.allowed}
        options={voiceOptions(user.voice)}
        value={user.voice}
        onChange={voice => replace(user, [{ ...user, voice }])}
      />
      <Button small once kind="quiet" label={`Remove ${name}`} onClick={() => replace(user, [])}>
        Remove
      </Button>
    </li>
  )
}

export function SpecialUsers() {
  const [typed, setTyped] = useState('')
  const users = readSpecialUsers()
  const isFull = users.length >= SPECIAL_USER_LIMIT

  function add(event: Event) {
    event.preventDefault()
    const username = tiktokHandle(typed)
    if (!isTikTokHandle(username)) return toast('Enter a TikTok @username', 'warning')
    if (users.some(user => user.username === username))
      return toast(`@${username} is already a special user`, 'warning')
    editNow({ specialUsers: [{ username, allowed: true, voice: 'default' }, ...users] })
    setTyped('')
  }

  return (
    <section class="card stack">
      <header>
        <h2>Special Users</h2>
        <span id="tts-special-count" class="pill">
          {users.length} / {SPECIAL_USER_LIMIT}
        </span>
      </header>
      <p class="soft">
        Give viewers their own voice. Allowed viewers can always use TTS; untick Allowed to block someone
        completely.
      </p>
      <form onSubmit={add}>
        <TextField
          label="TikTok username"
          hideLabel
          placeholder="@username"
          hint={isFull ? `Special Users is full (${SPECIAL_USER_LIMIT})` : undefined}
          maxLength={25}
          value={typed}
          onChange={setTyped}
        >
          <Button id="tts-special-add-btn" submit icon="add" disabled={isFull}>
            Add
          </Button>
        </TextField>
      </form>
      {users.length === 0 ? (
        <p class="hint">No special users yet.</p>
      ) : (
        <ul id="tts-special-list">
          {users.map(user => (
            <Row key={user.username} user={user} />
          ))}
        </ul>
      )}
    </section>
  )
}
