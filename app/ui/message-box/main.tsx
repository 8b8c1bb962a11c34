import './message-box.css'
import { render } from 'preact'
import type { Answer, Question } from '#contracts/message-box.ts'
import { isPress, takeNoPressYet } from '../shared/controls/unread.ts'

declare global {
  interface Window {
    /** For whoever has brought the window up. Null when nothing was chosen. */
    ask(): Promise<Answer | null>
  }
}

const { message, detail, path, buttons, defaultButton }: Question = JSON.parse(
  new URLSearchParams(location.search).get('question')!,
)
const chosen = Promise.withResolvers<Answer | null>()
window.ask = () => {
  takeNoPressYet(document.querySelector('.buttons')!)
  return chosen.promise
}

addEventListener('keydown', event => {
  if (event.key === 'Escape') chosen.resolve(null)
  // One that is held went down too early to be an answer.
  if (event.repeat && isPress(event)) event.preventDefault()
})

function choose(event: SubmitEvent) {
  event.preventDefault()
  const form = new FormData(event.currentTarget as HTMLFormElement, event.submitter)
  chosen.resolve({ button: Number(form.get('button')), path: form.get('path')?.toString() })
}

render(
  <form onSubmit={choose}>
    <div class="text">
      <h1>{message}</h1>
      {detail && <p class="soft">{detail}</p>}
      {path !== undefined && (
        <input class="field" name="path" aria-label="File" value={path} spellcheck={false} />
      )}
    </div>
    <div class="buttons">
      {buttons.map((label, index) => (
        <button
          type="submit"
          key={label}
          name="button"
          value={index}
          class={index === defaultButton ? 'button primary' : 'button'}
          autofocus={path === undefined && index === defaultButton}
        >
          {label}
        </button>
      ))}
    </div>
  </form>,
  document.body,
)

// Whoever types begins with another name, in the same folder and with the same ending.
if (path !== undefined) {
  const field = document.querySelector('input')!
  const name = /[^/\\]*?(?=(\.\w+)?$)/.exec(path)
  field.focus()
  if (name) field.setSelectionRange(name.index, name.index + name[0].length)
}
