import type { ComponentChildren, TargetedEvent } from 'preact'
import { useRef, useState } from 'preact/hooks'
import { Button } from '../../../shared/controls/button.tsx'
import type { ControlProps } from '../../../shared/controls/field.tsx'
import { Select } from '../../../shared/controls/select.tsx'
import { findSound, soundLibrary } from './library.ts'

interface SoundChooserProps extends ControlProps<string | null> {
  /** The label of a first option that chooses no sound. Without it there is none. */
  none?: string
  /** Stands for a sound that the library lacks. Without it, that shows as no sound. */
  missing?: string
}

/** Picks a sound of the library by its id. To hear it there is `createPreview`, to add one `UploadButton`. */
export function SoundChooser({ value, onChange, none, missing, ...field }: SoundChooserProps) {
  const sounds = soundLibrary.value.map(({ id, name }) => ({ value: id, label: name }))
  const isShown = value !== null && (missing !== undefined || findSound(value) !== undefined)
  return (
    <Select
      {...field}
      options={none ? [{ value: '', label: none }, ...sounds] : sounds}
      placeholder={isShown ? missing : 'Choose a sound'}
      value={isShown ? value : ''}
      onChange={soundId => onChange(soundId || null)}
    />
  )
}

interface UploadButtonProps {
  /** The button is busy until this has settled. It tells the streamer of its own failure. */
  onFile(file: File): Promise<void>
  children: ComponentChildren
}

export function UploadButton({ onFile, children }: UploadButtonProps) {
  const picker = useRef<HTMLInputElement>(null)
  const [isBusy, setBusy] = useState(false)

  function take({ currentTarget: input }: TargetedEvent<HTMLInputElement>) {
    const file = input.files?.[0]
    // Or the same file could not be chosen twice.
    input.value = ''
    if (!file) return
    setBusy(true)
    void onFile(file).finally(() => setBusy(false))
  }

  return (
    <>
      <Button icon="upload" busy={isBusy} onClick={() => picker.current?.click()}>
        {children}
      </Button>
      <input
        ref={picker}
        type="file"
        hidden
        accept=".mp3,.wav,.ogg,audio/mpeg,audio/wav,audio/ogg"
        onChange={take}
      />
    </>
  )
}
