import { useState } from 'preact/hooks'
import { useUnsavedDraft } from '../unsaved-draft.ts'
import { Button, IconButton } from './button.tsx'
import { confirmAction } from './dialog.tsx'
import { TextField } from './text-field.tsx'

interface SecretKeyFieldProps {
  label: string
  hint: string
  /** In the question before it is removed: "signing key". */
  name: string
  isSaved: boolean
  /** An empty key removes the stored one. Answers whether it worked, and tells the streamer. */
  onStore(key: string): Promise<boolean>
}

/** Write-only: the page learns that there is a key, never which. */
export function SecretKeyField({ label, hint, name, isSaved, onStore }: SecretKeyFieldProps) {
  const [typed, setTyped] = useState('')
  const key = typed.trim()
  useUnsavedDraft(label, key !== '')
  const error = /[^!-~]/.test(key) ? 'A key is one run of plain characters, without spaces.' : undefined

  async function save(event: Event) {
    event.preventDefault()
    if (key && !error && (await onStore(key))) setTyped('')
  }

  async function remove() {
    const isSure = await confirmAction({
      title: `Remove your ${name}?`,
      text: "Zintra can't show it, so to use it again you will need your own copy.",
      action: 'Remove Key',
      danger: true,
    })
    if (isSure) await onStore('')
  }

  return (
    <form onSubmit={save}>
      <TextField
        type="password"
        label={label}
        hint={`${hint} It is stored encrypted and never shown again.`}
        placeholder={isSaved ? 'A key is saved. Paste another to replace it.' : 'Paste your key'}
        error={error}
        value={typed}
        onChange={setTyped}
      >
        <Button submit kind={key ? 'primary' : 'plain'} disabled={!key}>
          Save Key
        </Button>
        {isSaved && <IconButton icon="remove" label="Remove Key" onClick={remove} />}
      </TextField>
    </form>
  )
}
