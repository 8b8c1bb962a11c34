import { useEffect, useState } from 'preact/hooks'
import type { LayerAudio } from '#contracts/features/creator.ts'
import type { MyinstantsResult } from '#contracts/features/sound-library.ts'
import { Button, IconButton } from '../../../../../shared/controls/button.tsx'
import { EmptyState } from '../../../../../shared/controls/empty-state.tsx'
import { TextField } from '../../../../../shared/controls/text-field.tsx'
import { ask } from '../../../../../shared/local-server.ts'
import {
  importResult,
  refreshLibrary,
  soundLibrary,
  soundUrl,
  uploadFile,
} from '../../../sound-library/library.ts'
import { UploadButton } from '../../../sound-library/sound-chooser.tsx'
import { Group } from './group.tsx'

export interface SourceProps {
  audio: LayerAudio | undefined
  onPick(audio: LayerAudio): void
  onPreview(address: string): void
  /** The library has one more sound. */
  onAdded(): void
}

const PreviewButton = ({ name, onClick }: { name: string; onClick(): void }) => (
  <IconButton
    small
    kind="tinted"
    icon="play"
    title="Preview sound"
    label={`Preview ${name}`}
    onClick={onClick}
  />
)

export function SavedSounds({ audio, onPick, onPreview }: SourceProps) {
  const [text, setText] = useState('')
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading')
  function loadSounds() {
    setState('loading')
    refreshLibrary().then(
      () => setState('loaded'),
      () => setState('failed'),
    )
  }
  useEffect(loadSounds, [])

  const filter = text.trim().toLowerCase()
  const sounds = soundLibrary.value.filter(sound => sound.name.toLowerCase().includes(filter))

  function list() {
    if (state === 'failed')
      return (
        <EmptyState state="failed" title="Sound library is unavailable right now." onRetry={loadSounds} />
      )
    if (sounds.length === 0) {
      if (state === 'loading') return <EmptyState state="loading" title="Loading saved sounds..." />
      if (filter) return <EmptyState state="nothing-found" title="No saved sounds match that filter." />
      return (
        <EmptyState state="empty" icon="speaker" title="No sounds saved yet. Search or upload one here." />
      )
    }
    return (
      <ul class="sound-rows">
        {sounds.map(({ id, name, source }) => {
          const origin = source === 'myinstants' ? 'Myinstants' : 'Upload'
          return (
            <li key={id}>
              <PreviewButton name={name} onClick={() => onPreview(soundUrl(id))} />
              <button
                type="button"
                aria-pressed={id === audio?.id}
                onClick={() => onPick({ id, name, duration: origin, url: soundUrl(id), source: 'saved' })}
              >
                <b dir="auto" title={name}>
                  {name}
                </b>
                <span class="hint">{origin}</span>
              </button>
            </li>
          )
        })}
      </ul>
    )
  }

  return (
    <>
      <TextField
        type="search"
        label="Filter saved sounds"
        placeholder="Filter saved sounds..."
        value={text}
        onChange={setText}
      />
      <Group label="Saved sounds">{list()}</Group>
    </>
  )
}

export function SearchSounds({ onPreview, onAdded }: SourceProps) {
  const [text, setText] = useState('')
  const [found, setFound] = useState<MyinstantsResult[] | 'searching' | 'failed'>()
  const [savingUrl, setSavingUrl] = useState('')
  const [saveError, setSaveError] = useState('')

  async function search() {
    if (found === 'searching') return
    const q = text.trim()
    setSaveError('')
    setFound(q ? 'searching' : undefined)
    if (!q) return
    const answer = await ask('GET /sounds/myinstants/search', { q }).catch(() => null)
    setFound(answer?.results ?? 'failed')
  }

  async function save(result: MyinstantsResult) {
    setSavingUrl(result.mp3Url)
    setSaveError('')
    await importResult(result).then(onAdded, () => setSaveError('Could not save that sound.'))
    setSavingUrl('')
  }

  function submit(event: Event) {
    event.preventDefault()
    void search()
  }

  function results() {
    if (!found) return <p class="hint">Search Myinstants to save sounds into the shared library.</p>
    if (found === 'searching') return <EmptyState state="loading" title="Searching Myinstants..." />
    if (found === 'failed')
      return (
        <EmptyState state="failed" title="Myinstants search is unavailable right now." onRetry={search} />
      )
    if (found.length === 0) return <EmptyState state="nothing-found" title="No Myinstants results found." />
    return (
      <ul class="sound-rows">
        {found.map(result => (
          <li key={result.mp3Url}>
            <PreviewButton name={result.name} onClick={() => onPreview(result.mp3Url)} />
            <b title={result.name}>{result.name}</b>
            <Button
              small
              label={`Save ${result.name}`}
              busy={result.mp3Url === savingUrl}
              onClick={() => save(result)}
            >
              {result.mp3Url === savingUrl ? 'Saving...' : 'Save'}
            </Button>
          </li>
        ))}
      </ul>
    )
  }

  return (
    <>
      <form onSubmit={submit}>
        <TextField
          label="Search Myinstants"
          placeholder="Search Myinstants..."
          value={text}
          onChange={setText}
        >
          <IconButton
            kind="tinted"
            icon="search"
            label="Search"
            busy={found === 'searching'}
            onClick={search}
          />
        </TextField>
      </form>
      <Group label="Results" error={saveError}>
        {results()}
      </Group>
    </>
  )
}

export function UploadSound({ onAdded }: SourceProps) {
  const [isUploading, setUploading] = useState(false)
  const [error, setError] = useState('')
  async function upload(file: File) {
    setError('')
    setUploading(true)
    await uploadFile(file).then(onAdded, error => setError(`Could not upload that sound. ${error.message}`))
    setUploading(false)
  }
  return (
    <Group label="Upload" error={error}>
      <div class="upload-zone">
        <b>{isUploading ? 'Uploading...' : 'Upload a sound'}</b>
        <UploadButton onFile={upload}>Choose file</UploadButton>
      </div>
    </Group>
  )
}
