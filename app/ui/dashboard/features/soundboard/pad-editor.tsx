import { useLayoutEffect, useRef } from 'preact/hooks'
import { SOUNDBOARD_DEFAULT_VOLUME, SOUNDBOARD_LABEL_MAX } from '#contracts/settings/soundboard.ts'
import { Button, IconButton } from '../../../shared/controls/button.tsx'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { Slider } from '../../../shared/controls/slider.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { findSound, soundLibrary } from '../sound-library/library.ts'
import { SoundChooser, UploadButton } from '../sound-library/sound-chooser.tsx'
import { select } from './capture.ts'
import { adjustPad, setSound, uploadToPad } from './editing.ts'
import { padButtonId } from './pad-grid.tsx'
import { PadShortcut } from './pad-shortcut.tsx'
import { play } from './player.ts'
import { padAt, selected } from './state.ts'

function PadForm({ index }: { index: number }) {
  const pad = padAt(index)
  const sound = findSound(pad?.soundId ?? null)
  const title = `Pad ${index + 1}`
  const form = useRef<HTMLElement>(null)
  // In a narrow window it opens below the grid, out of sight.
  useLayoutEffect(() => void form.current!.scrollIntoView({ block: 'nearest' }), [])

  function close() {
    select(null)
    document.getElementById(padButtonId(index))?.focus()
  }

  return (
    <section ref={form} class="pad-editor stack" aria-label={title} tabIndex={-1}>
      <header>
        <h3>{title}</h3>
        <IconButton small kind="quiet" icon="close" label="Close pad editor" onClick={close} />
      </header>
      <div class="pad-sound">
        <SoundChooser
          label="Sound"
          spokenLabel={`${title} sound`}
          none="No sound"
          missing="Sound missing"
          value={pad?.soundId ?? null}
          onChange={soundId => setSound(index, soundId)}
        />
        <UploadButton onFile={file => uploadToPad(index, file)}>Upload</UploadButton>
        {soundLibrary.value.length === 0 && (
          <p class="hint">No saved sounds yet. Upload one here, or search in Sound Alerts.</p>
        )}
      </div>
      <TextField
        label="Label"
        spokenLabel={`${title} label`}
        maxLength={SOUNDBOARD_LABEL_MAX}
        placeholder={sound?.name.slice(0, SOUNDBOARD_LABEL_MAX) ?? 'Pad name'}
        disabled={!pad}
        value={pad?.label ?? ''}
        onChange={label => adjustPad(index, { label })}
      />
      <Slider
        label="Volume"
        spokenLabel={`${title} volume`}
        min={0}
        max={100}
        unit="%"
        disabled={!pad}
        value={pad?.volume ?? SOUNDBOARD_DEFAULT_VOLUME}
        onChange={volume => adjustPad(index, { volume })}
      />
      <PadShortcut index={index} />
      <div class="row">
        <Button kind="tinted" icon="play" disabled={!sound} onClick={() => play(index)}>
          Test
        </Button>
        <Button icon="remove" disabled={!pad} onClick={() => setSound(index, null)}>
          Clear pad
        </Button>
      </div>
    </section>
  )
}

export function PadEditor() {
  const index = selected.value
  if (index !== null) return <PadForm key={index} index={index} />
  return (
    <div class="pad-editor">
      <EmptyState
        state="empty"
        icon="speaker"
        title="Pick a pad"
        text="Click + on any pad to give it a sound and a shortcut. Click a filled pad to play it; click it again to stop."
      />
    </div>
  )
}
