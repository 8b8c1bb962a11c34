import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { MAX_NAME_LENGTH } from '#contracts/features/creator.ts'
import { Button, IconButton } from '../../../../shared/controls/button.tsx'
import { Dialog } from '../../../../shared/controls/dialog.tsx'
import { Glyph } from '../../../../shared/controls/glyph.tsx'
import { TextField } from '../../../../shared/controls/text-field.tsx'
import { reasonOf } from '../../../../shared/local-server.ts'
import { UNTITLED } from './draft.ts'

const TOAST_MS = 6000

interface SaveDialogProps {
  defaultName: string
  isUpdate: boolean
  onCancel(): void
  /** Its rejection is shown here. */
  onSave(name: string, openLibrary: boolean): Promise<void>
}

export function SaveDialog({ defaultName, isUpdate, onCancel, onSave }: SaveDialogProps) {
  const [name, setName] = useState(defaultName)
  const [message, setMessage] = useState('')
  const [saving, setSaving] = useState<{ openLibrary: boolean }>()
  const field = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => field.current?.querySelector('input')?.select(), [])

  async function save(openLibrary: boolean) {
    if (saving) return
    setSaving({ openLibrary })
    setMessage('')
    try {
      await onSave(name.trim() || UNTITLED, openLibrary)
    } catch (error) {
      setMessage(reasonOf(error, 'Zintra could not save that overlay right now.'))
      setSaving(undefined)
    }
  }

  return (
    <Dialog
      kicker={isUpdate ? 'Update overlay' : 'Save overlay'}
      title="Give it a name"
      // Its answer needs somewhere to be shown.
      onClose={() => saving || onCancel()}
      onSubmit={() => save(false)}
      footer={
        <>
          <Button kind="quiet" disabled={Boolean(saving)} onClick={onCancel}>
            Cancel
          </Button>
          <Button busy={saving?.openLibrary} onClick={() => save(true)}>
            Save & view library
          </Button>
          <Button kind="primary" submit busy={saving?.openLibrary === false}>
            {isUpdate ? 'Update' : 'Save'}
          </Button>
        </>
      }
    >
      <div ref={field}>
        <TextField
          label="Overlay name"
          hideLabel
          autofocus
          placeholder="Sparkle follow alert"
          maxLength={MAX_NAME_LENGTH}
          hint="Assign this overlay to a Screen in the library to get its stream URL."
          value={name}
          onChange={setName}
        />
      </div>
      {message && (
        <p class="notice" role="alert">
          {message}
        </p>
      )}
    </Dialog>
  )
}

export function SavedToast({ name, onView, onClose }: { name: string; onView(): void; onClose(): void }) {
  useEffect(() => {
    const timer = setTimeout(onClose, TOAST_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div class="saved-toast" role="status">
      <Glyph name="check" />
      <span>
        Saved <b>{name}</b>
      </span>
      <Button small kind="tinted" onClick={onView}>
        View library
      </Button>
      <IconButton small kind="quiet" icon="close" label="Dismiss" onClick={onClose} />
    </div>
  )
}
