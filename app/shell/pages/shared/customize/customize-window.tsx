import { render } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import './customize.css'
import type { PageSettings } from '../../../../contracts/features/settings.ts'
import logo from '../../zintra-logo.svg'
import { desktop } from '../desktop-api.ts'
import { ask, reasonOf } from '../local-server.ts'
import { OverlayPreview } from '../overlay-preview.tsx'
import { WindowButtons } from '../window-buttons.tsx'
import { Form } from './controls.tsx'
import { type FormGroup, fitSection, withSetting } from './form.ts'

/** Long enough that dragging a slider sends a handful of messages, short enough to look immediate. */
const PREVIEW_PAUSE_MS = 80
/** An overlay page reads its own settings first and listens a moment after it has loaded. */
const PREVIEW_START_MS = 200

interface CustomizeWindow<Name extends keyof PageSettings> {
  name: string
  /** Path of the overlay page. */
  overlay: string
  section: Name
  defaults: PageSettings[Name] & object
  form: readonly FormGroup[]
}

/**
 * Edits one settings section beside a preview that shows every change at once. Nothing is stored before "Save
 * Changes", and nothing can be saved before the stored look has been read: a form full of defaults would wipe it.
 */
function Customize<Name extends keyof PageSettings>(props: CustomizeWindow<Name>) {
  const { name, overlay, section, defaults, form } = props
  const [config, setConfig] = useState(defaults)
  const [state, setState] = useState<'loading' | 'unreadable' | 'ready' | 'saving'>('loading')
  const [error, setError] = useState('')
  const [attempt, setAttempt] = useState(1)
  const [previewStarts, setPreviewStarts] = useState(0)
  const preview = useRef<HTMLIFrameElement>(null)
  const problem =
    state === 'unreadable' ? 'Your saved look could not be read, so nothing can be saved yet.' : error

  async function load() {
    setState('loading')
    try {
      const settings = await ask('GET /settings')
      setConfig(fitSection(settings[section] as typeof defaults, defaults, form))
      setState('ready')
    } catch {
      setState('unreadable')
    }
  }

  async function save() {
    setState('saving')
    setError('')
    try {
      await ask('POST /settings', { [section]: config })
      desktop?.windowClose()
    } catch (failure) {
      setError(reasonOf(failure, 'Save failed'))
    }
    setState('ready')
  }

  useEffect(() => {
    load()
  }, [attempt])
  useEffect(() => {
    if (state !== 'ready') return
    const show = () => preview.current?.contentWindow?.postMessage({ type: 'config-update', config }, '*')
    const timer = setTimeout(show, PREVIEW_PAUSE_MS)
    return () => clearTimeout(timer)
  }, [config, state, previewStarts])

  return (
    <>
      <header class="title-bar">
        <img src={logo} alt="Zintra" width="24" height="24" />
        <h1>Customize {name}</h1>
        <WindowButtons />
      </header>
      <div class="editor">
        <form
          class={`controls ${state}`}
          inert={state !== 'ready'}
          onSubmit={event => event.preventDefault()}
        >
          <Form
            groups={form}
            section={config}
            onChange={(control, value) => setConfig(last => withSetting(last, defaults, control, value))}
          />
        </form>
        <main class="stage">
          <header>
            <h2>{name} Preview</h2>
            <span>Uses local demo data</span>
          </header>
          <OverlayPreview
            key={attempt}
            path={`${overlay}?preview=1`}
            title={`${name} Preview`}
            frame={preview}
            onLoad={() => setTimeout(setPreviewStarts, PREVIEW_START_MS, (starts: number) => starts + 1)}
          />
        </main>
      </div>
      <footer class="actions">
        <button type="button" class="button" onClick={() => desktop?.windowClose()}>
          Cancel
        </button>
        <button
          type="button"
          class="button quiet"
          disabled={state !== 'ready'}
          onClick={() => setConfig(defaults)}
        >
          Reset
        </button>
        {problem ? (
          <p class="problem" role="alert">
            {problem}
            {state === 'unreadable' && (
              <button type="button" class="button" onClick={() => setAttempt(attempt + 1)}>
                Try again
              </button>
            )}
          </p>
        ) : (
          <p class="hint">Reset to defaults. Click Save to apply</p>
        )}
        <button type="button" class="button primary" disabled={state !== 'ready'} onClick={save}>
          Save Changes
        </button>
      </footer>
    </>
  )
}

export function openCustomizeWindow<Name extends keyof PageSettings>(props: CustomizeWindow<Name>): void {
  document.title = `Zintra - Customize ${props.name}`
  render(<Customize {...props} />, document.body)
}
