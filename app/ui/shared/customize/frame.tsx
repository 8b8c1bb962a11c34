import { type Signal, useSignal, useSignalEffect } from '@preact/signals'
import { type ComponentType, createRef, type RefObject, render } from 'preact'
import './customize.css'
import type { PageSettings, SectionName } from '#contracts/features/settings.ts'
import logo from '../../zintra-logo.svg'
import { Button } from '../controls/button.tsx'
import { leadToError } from '../controls/lead-to-error.ts'
import { desktop } from '../desktop-api.ts'
import { OverlayPreview, type PreviewSource } from '../overlay-preview.tsx'
import { WindowButtons } from '../window-buttons.tsx'
import { createEditing, type DraftSource, type Editing } from './editing.ts'

declare global {
  interface Window {
    /** The core process asks before it closes the window: the name of what was edited and not saved. */
    customizeUnsaved(): string | undefined
  }
}

/** A customize window: an editor beside a preview that shows every change at once, above Cancel, Reset and Save. */

export interface EditorProps<Draft> {
  /** An edit is a new value; the old one is never changed in place. */
  draft: Signal<Draft>
  /** Reaches the `messages` of the overlay in the preview. */
  tellPreview(message: { type: string; [detail: string]: unknown }): void
  /** Stores the draft and leaves the window open. Answers whether it went through. */
  save(): Promise<boolean>
}

interface Frame<Draft> {
  /** Of the overlay, as in "Customize Chat Feed". */
  name: string
  /** The overlay page, which is sent the draft as "config-update"; or a drawing of the window's own. */
  preview: PreviewSource | ComponentType<EditorProps<Draft>>
  /** What the page is sent in place of the draft. With nothing, it goes on showing what is saved. */
  previewConfig?(draft: Draft): object | undefined
  /** For an overlay whose size is one of its settings. */
  previewSize?(draft: Draft): Partial<Omit<PreviewSource, 'path'>>
  Editor: ComponentType<EditorProps<Draft>>
  BelowPreview?: ComponentType<EditorProps<Draft>>
  /** Stands above the preview, in place of the text `previewNote`. */
  PreviewNote?: ComponentType<EditorProps<Draft>>
  texts?: Partial<ReturnType<typeof usualTexts>>
  /** Asked after a save; false keeps the window open, for an editor that has something to point out. */
  mayClose?(draft: Signal<Draft>): Promise<boolean>
}

const usualTexts = (name: string) => ({
  documentTitle: `Zintra - Customize ${name}`,
  title: `Customize ${name}`,
  previewTitle: `${name} Preview`,
  previewFrameTitle: `${name} Preview`,
  previewNote: 'Uses local demo data',
  hint: 'Changes apply to the overlay only after saving.',
  reset: 'Reset',
  save: 'Save Changes',
})

interface WindowProps<Draft> {
  frame: Frame<Draft>
  editing: Editing<Draft>
  previewFrame: RefObject<HTMLIFrameElement | null>
}

function CustomizeWindow<Draft>({ frame, editing, previewFrame }: WindowProps<Draft>) {
  const { Editor, BelowPreview, PreviewNote, preview: Preview } = frame
  const { draft, phase, problem } = editing
  const texts = { ...usualTexts(frame.name), ...frame.texts }
  const isReady = phase.value === 'ready'
  const unsaved = `Your changes are not saved yet.${editing.turnsOverlayOn.value ? ' Saving turns the overlay on.' : ''}`
  const attempt = useSignal(1)
  const props: EditorProps<Draft> = {
    draft,
    save: editing.save,
    tellPreview: message => previewFrame.current?.contentWindow?.postMessage(message, '*'),
  }

  function showDraft(): void {
    const config = frame.previewConfig ? frame.previewConfig(draft.value) : draft.value
    if (config && phase.value === 'ready') props.tellPreview({ type: 'config-update', config })
  }
  useSignalEffect(showDraft)

  function tryAgain(): void {
    // What kept the settings away has probably left the preview empty too.
    attempt.value++
    void editing.load()
  }

  function cancel(): void {
    editing.discard()
    desktop?.windowClose()
  }

  async function saveAndClose(): Promise<void> {
    if (leadToError('.controls') || !(await editing.save())) return
    if ((await frame.mayClose?.(draft)) !== false) desktop?.windowClose()
  }

  return (
    <>
      <header class="title-bar">
        <img src={logo} alt="Zintra" width="24" height="24" />
        <h1>{texts.title}</h1>
        <WindowButtons />
      </header>
      <div class="editor">
        <form class={`controls ${phase.value}`} inert={!isReady} onSubmit={event => event.preventDefault()}>
          <Editor {...props} />
        </form>
        <main class="stage">
          <header>
            <h2>{texts.previewTitle}</h2>
            <span>{PreviewNote ? <PreviewNote {...props} /> : texts.previewNote}</span>
          </header>
          <div class="stage-room">
            {typeof Preview === 'function' ? (
              <Preview {...props} />
            ) : (
              <OverlayPreview
                {...Preview}
                {...frame.previewSize?.(draft.value)}
                key={attempt.value}
                title={texts.previewFrameTitle}
                frame={previewFrame}
                onLoad={showDraft}
              />
            )}
          </div>
          {BelowPreview && <BelowPreview {...props} />}
        </main>
      </div>
      <footer class="actions">
        <Button onClick={cancel}>Cancel</Button>
        <Button kind="quiet" disabled={!isReady} onClick={editing.reset}>
          {texts.reset}
        </Button>
        {problem.value ? (
          <p class="problem" role="alert">
            {problem.value}
            {phase.value === 'unreadable' && <Button onClick={tryAgain}>Try again</Button>}
          </p>
        ) : (
          <p class="hint">{editing.isEdited.value ? unsaved : texts.hint}</p>
        )}
        <Button kind="primary" disabled={!isReady || !editing.isEdited.value} onClick={saveAndClose}>
          {texts.save}
        </Button>
      </footer>
    </>
  )
}

/** For a window that edits a piece of a section, or more than one. */
export function openCustomizeDraft<Draft>(frame: Frame<Draft> & DraftSource<Draft>): void {
  const editing = createEditing(frame)
  document.title = frame.texts?.documentTitle ?? usualTexts(frame.name).documentTitle
  render(<CustomizeWindow frame={frame} editing={editing} previewFrame={createRef()} />, document.body)
  window.customizeUnsaved = () => (editing.isEdited.value ? frame.name : undefined)
  void editing.load()
}

interface SectionSource<Name extends SectionName> extends Partial<DraftSource<PageSettings[Name]>> {
  section: Name
  defaults: PageSettings[Name]
  /** Makes what is stored fit the editor. */
  normalize?(stored: PageSettings[Name]): PageSettings[Name]
}

/** For a window that edits one settings section. */
export function openCustomize<Name extends SectionName>(
  frame: Frame<PageSettings[Name]> & SectionSource<Name>,
): void {
  const { section, normalize = stored => stored } = frame
  openCustomizeDraft<PageSettings[Name]>({
    read: settings => normalize(settings[section]),
    write: draft => ({ [section]: draft }),
    ...frame,
  })
}
