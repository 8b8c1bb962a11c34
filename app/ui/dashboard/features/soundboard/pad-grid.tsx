import { IconButton } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { leadToForm } from '../../frame/lead-to-form.ts'
import { findSound } from '../sound-library/library.ts'
import { select } from './capture.ts'
import { KeyCaps } from './key-caps.tsx'
import { shortcutText } from './pad-keys.ts'
import { play, playing } from './player.ts'
import { board, padAt, padName, savedPads, selected, statuses } from './state.ts'

/** The first key must change nothing: what is chosen there is saved at once. */
function edit(index: number): void {
  select(index)
  leadToForm('section.pad-editor')
}

export const padButtonId = (index: number): string => `soundboard-pad-${index}`

function PadButton({ index }: { index: number }) {
  const pad = padAt(index)
  const common = { type: 'button', id: padButtonId(index), onClick: () => edit(index) } as const
  if (!pad) {
    return (
      <button {...common} class="pad empty" aria-label={`Set up pad ${index + 1}`}>
        <Glyph name="add" />
      </button>
    )
  }

  function onContextMenu(event: Event) {
    event.preventDefault()
    edit(index)
  }
  const keys = pad.shortcut && <KeyCaps shortcut={pad.shortcut} status={statuses.value[index]} />
  if (!findSound(pad.soundId)) {
    return (
      <button
        {...common}
        class="pad missing"
        aria-label={`Pad ${index + 1}: sound missing`}
        onContextMenu={onContextMenu}
      >
        <b>Sound missing</b>
        {keys}
      </button>
    )
  }

  const name = padName(pad)
  return (
    <button
      {...common}
      class="pad"
      aria-label={`Play ${name}`}
      aria-pressed={playing.value?.index === index}
      title={pad.shortcut ? `${name} · ${shortcutText(pad.shortcut)}` : name}
      onClick={() => play(index)}
      onContextMenu={onContextMenu}
    >
      <b dir="auto">{name}</b>
      {keys}
    </button>
  )
}

export function PadGrid() {
  return (
    <fieldset class="pad-grid" aria-label="Soundboard pads" disabled={!savedPads.value}>
      {board.value.pads.map((pad, index) => (
        <div key={index} class="pad-cell" data-selected={selected.value === index || undefined}>
          <PadButton index={index} />
          {pad && (
            <IconButton
              small
              class="pad-edit"
              icon="edit"
              label={`Edit pad ${index + 1}`}
              title="Edit pad"
              onClick={() => edit(index)}
            />
          )}
        </div>
      ))}
    </fieldset>
  )
}
