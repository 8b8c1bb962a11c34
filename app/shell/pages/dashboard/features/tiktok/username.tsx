import { tiktokHandle } from '../../../../../contracts/tiktok-handle.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { bindSettings } from '../../frame/saving/bind-settings.ts'

export const username = bindSettings('tiktokUsername')

/** The field saves by itself; the button is for whoever wants to see that it did. */
async function confirmSave(event: Event) {
  event.preventDefault()
  if (await username.save()) toast('Username saved', 'success', 2800)
}

export function TikTokUsernameField() {
  return (
    <form onSubmit={confirmSave}>
      <TextField
        label="TikTok @username"
        hint="The handle in your TikTok profile's web address, not your display name."
        placeholder="@yourhandle"
        maxLength={64}
        value={username.value && `@${username.value}`}
        onChange={text => username.edit(tiktokHandle(text))}
      >
        <Button submit kind="primary" disabled={!username.isKnown}>
          Save Username
        </Button>
      </TextField>
    </form>
  )
}
