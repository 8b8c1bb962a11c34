import { useState } from 'preact/hooks'
import { Button, IconButton } from '../../../shared/controls/button.tsx'
import { confirmAction } from '../../../shared/controls/dialog.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { loadSetup, setup } from './status.ts'

async function storeKey(apiKey: string): Promise<boolean> {
  try {
    await ask('POST /settings', { tiktokSign: { apiKey } })
    await loadSetup()
    toast(apiKey ? 'Signing key saved' : 'Signing key removed', 'success', 2800)
    return true
  } catch (error) {
    toast(reasonOf(error, 'Save failed'), 'error')
    return false
  }
}

async function removeKey(): Promise<void> {
  const isSure = await confirmAction({
    title: 'Remove your signing key?',
    text: "Zintra can't show it, so to use it again you will need your own copy.",
    action: 'Remove Key',
    danger: true,
  })
  if (isSure) await storeKey('')
}

/** Write-only: the page learns that there is a key, never which. */
export function SigningKeyField() {
  const [typed, setTyped] = useState('')
  const { hasOwnKey } = setup.value
  const key = typed.trim()
  const error = /[^!-~]/.test(key) ? 'A key is one run of plain characters, without spaces.' : undefined

  async function save(event: Event) {
    event.preventDefault()
    if (key && !error && (await storeKey(key))) setTyped('')
  }

  return (
    <form onSubmit={save}>
      <TextField
        type="password"
        label="Your own signing key (optional)"
        hint="An API key from eulerstream.com lets Zintra read your stream without a TikTok login. It is stored encrypted and never shown again."
        placeholder={hasOwnKey ? 'A key is saved. Paste another to replace it.' : 'Paste your key'}
        error={error}
        value={typed}
        onChange={setTyped}
      >
        <Button submit kind={key ? 'primary' : 'plain'} disabled={!key}>
          Save Key
        </Button>
        {hasOwnKey && <IconButton icon="remove" label="Remove Key" onClick={removeKey} />}
      </TextField>
    </form>
  )
}
