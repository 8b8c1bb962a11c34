import { signal } from '@preact/signals'
import { textOf } from '#contracts/readers.ts'
import { parse } from '#contracts/socials/links.ts'
import { isTikTokHandle, tiktokHandle } from '#contracts/tiktok-handle.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { useUnsavedDraft } from '../../../shared/unsaved-draft.ts'
import type { SettingsHooks } from '../../frame/module.ts'
import { loadedSettings } from '../../frame/saving/loaded-settings.ts'
import { shownUsername } from './badge.ts'
import { forgetCheck } from './check/check-card.tsx'
import { username } from './status.ts'

const HANDLE_RULE = 'A handle holds only letters, numbers, periods and underscores, 24 at most.'

/** This field doesn't save by itself: half a handle may be somebody else's, and Zintra would join their stream. */
const typed = signal<string | null>(null)

/** People also paste the address of their profile. */
const handleIn = (text: string) => tiktokHandle((text.includes('/') && parse(text, 'tiktok')?.handle) || text)

const canSave = (handle: string) => handle === '' || isTikTokHandle(handle)

/** Answers whether it was saved. The streamer has been told why not. */
async function saveTikTokSettings(): Promise<boolean> {
  const text = typed.value
  const handle = handleIn(text ?? username.value)
  if (!canSave(handle)) return false
  try {
    await ask('POST /settings', { tiktokUsername: handle })
    username.value = handle
    forgetCheck()
    if (typed.value === text) typed.value = null
    return true
  } catch (error) {
    toast(reasonOf(error, 'Save failed'), 'error')
    return false
  }
}

export const usernameSettings: SettingsHooks = {
  applySettings(settings) {
    username.value = tiktokHandle(textOf(settings.tiktokUsername))
  },
}

async function submit(event: Event): Promise<void> {
  event.preventDefault()
  if (await saveTikTokSettings()) toast('Username saved', 'success', 2800)
}

export function TikTokUsernameField() {
  const text = typed.value ?? shownUsername(username.value)
  const handle = handleIn(text)
  const isChanged = handle !== username.value
  useUnsavedDraft('TikTok @username', isChanged)
  // Until the settings are there the field is empty, and saving that would wipe the username.
  const isKnown = typed.value !== null || loadedSettings.value !== null
  return (
    <form onSubmit={submit}>
      <TextField
        label="TikTok @username"
        hint="The handle in your TikTok profile's web address, not your display name."
        error={canSave(handle) ? undefined : HANDLE_RULE}
        placeholder="@yourhandle"
        maxLength={64}
        value={text}
        onChange={text => {
          typed.value = text
        }}
      >
        <Button submit kind={isChanged && canSave(handle) ? 'primary' : 'plain'} disabled={!isKnown}>
          Save Username
        </Button>
      </TextField>
    </form>
  )
}
