import './soundboard.css'
import { useEffect } from 'preact/hooks'
import { Button } from '../../../shared/controls/button.tsx'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { desktop } from '../../../shared/desktop-api.ts'
import { setShortcutsEnabled } from './editing.ts'
import { PadEditor } from './pad-editor.tsx'
import { PadGrid } from './pad-grid.tsx'
import { play, playing, stop } from './player.ts'
import { board, boardError, padAt, padName, savedPads } from './state.ts'

function Header() {
  const pad = playing.value && padAt(playing.value.index)
  return (
    <header>
      <h2>Soundboard</h2>
      <p class="now-playing" role="status" data-playing={pad ? true : undefined}>
        {pad ? `Playing · ${padName(pad)}` : 'Idle'}
      </p>
      <Button icon="stop" disabled={!pad} onClick={stop}>
        Stop All
      </Button>
      <div title="Shortcuts play pads while any app is focused, including your game.">
        <Switch
          label="Shortcuts"
          disabled={!savedPads.value}
          value={board.value.shortcutsEnabled}
          onChange={setShortcutsEnabled}
        />
      </div>
    </header>
  )
}

export function SoundboardPanel() {
  useEffect(() => desktop?.onSoundboardTrigger(play), [])
  return (
    <section class="soundboard card stack">
      <Header />
      {boardError.value && (
        <p class="notice" role="alert">
          {boardError.value}
        </p>
      )}
      <div class="board">
        <PadGrid />
        <PadEditor />
      </div>
    </section>
  )
}
