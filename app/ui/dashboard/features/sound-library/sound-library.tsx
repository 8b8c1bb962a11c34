import './sound-library.css'
import { useState } from 'preact/hooks'
import { Button, IconButton } from '../../../shared/controls/button.tsx'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { Slider } from '../../../shared/controls/slider.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import {
  clearSearch,
  deleteSound,
  libraryError,
  playUrl,
  previewVolume,
  results,
  saveResult,
  search,
  uploadSound,
} from './actions.ts'
import { soundLibrary, soundUrl } from './library.ts'
import { UploadButton } from './sound-chooser.tsx'

interface SoundRowProps {
  name: string
  source: string
  url: string
  action: string
  kind?: 'quiet'
  onAction(): Promise<void>
}

function SoundRow({ name, source, url, action, kind, onAction }: SoundRowProps) {
  const [isBusy, setBusy] = useState(false)
  function act() {
    setBusy(true)
    void onAction().finally(() => setBusy(false))
  }
  return (
    <li>
      <div>
        <b dir="auto" title={name}>
          {name}
        </b>
        <span class="hint">{source}</span>
      </div>
      <Button small icon="play" label={`Play ${name}`} onClick={() => playUrl(url)}>
        Play
      </Button>
      <Button small once kind={kind} busy={isBusy} label={`${action} ${name}`} onClick={act}>
        {action}
      </Button>
    </li>
  )
}

function Results() {
  const found = results.value
  if (!found) return null
  if (found === 'searching') return <EmptyState state="loading" title="Searching…" />
  if (found.length === 0) {
    return (
      <EmptyState state="nothing-found" title="No results yet." text="Search for a short sound to add." />
    )
  }
  return (
    <ul aria-label="Search results">
      {found.map(result => (
        <SoundRow
          key={result.mp3Url}
          name={result.name}
          source="Myinstants result"
          url={result.mp3Url}
          action="Save Sound"
          onAction={() => saveResult(result)}
        />
      ))}
    </ul>
  )
}

function SearchSounds() {
  const [text, setText] = useState('')
  function submit(event: Event) {
    event.preventDefault()
    void search(text)
  }
  function clear() {
    setText('')
    clearSearch()
  }
  return (
    <div class="sound-list">
      <header>
        <h3>Search Sounds</h3>
        <span class="hint">Sounds provided by Myinstants</span>
      </header>
      <form onSubmit={submit}>
        <TextField
          label="Search Sounds"
          hideLabel
          placeholder="Search Myinstants sounds"
          value={text}
          onChange={setText}
        >
          <IconButton
            kind="quiet"
            icon="close"
            label="Clear sound search"
            title="Clear search"
            onClick={clear}
          />
          <Button submit kind="tinted" icon="search">
            Search
          </Button>
        </TextField>
      </form>
      <Results />
    </div>
  )
}

function SavedSounds() {
  const sounds = soundLibrary.value
  return (
    <div class="sound-list">
      <header>
        <h3>Saved Sounds</h3>
        <UploadButton onFile={uploadSound}>Upload Sound</UploadButton>
      </header>
      {sounds.length === 0 ? (
        <EmptyState
          state="empty"
          icon="speaker"
          title="No sounds saved yet."
          text="Upload one or add a Myinstants result."
        />
      ) : (
        <ul aria-label="Saved sounds">
          {sounds.map(sound => (
            <SoundRow
              key={sound.id}
              name={sound.name}
              source={sound.source === 'myinstants' ? 'Myinstants' : 'Upload'}
              url={soundUrl(sound.id)}
              action="Delete"
              kind="quiet"
              onAction={() => deleteSound(sound)}
            />
          ))}
        </ul>
      )}
    </div>
  )
}

function PreviewVolume() {
  function setVolume(volume: number) {
    previewVolume.value = volume
  }
  return (
    <div class="preview-volume" title="Preview volume. Only affects sounds you audition here while browsing">
      <Glyph name="speaker" />
      <Slider label="Preview" min={0} max={100} unit="%" value={previewVolume.value} onChange={setVolume} />
    </div>
  )
}

export function SoundLibraryPanel() {
  return (
    <section class="sound-library card stack" aria-label="Sound Library">
      <header>
        <h2>Sound Library</h2>
        <PreviewVolume />
      </header>
      {libraryError.value && (
        <p class="notice" role="alert">
          {libraryError.value}
        </p>
      )}
      <div class="sound-lists">
        <SearchSounds />
        <SavedSounds />
      </div>
    </section>
  )
}
