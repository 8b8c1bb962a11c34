import { setShortcut } from './editing.ts'
import { shortcutFromEvent, shortcutText } from './pad-keys.ts'
import { requestSync, syncShortcuts } from './shortcut-sync.ts'
import { board, capture, selected } from './state.ts'

export function beginCapture(): void {
  capture.value = {}
  void syncShortcuts()
}

export function endCapture(): void {
  if (!capture.value) return
  capture.value = null
  requestSync()
}

export function select(index: number | null): void {
  endCapture()
  selected.value = index
}

/** The save that follows resumes the shortcuts, whether it is taken or not. */
function completeCapture(index: number, shortcut: string | null): void {
  capture.value = null
  setShortcut(index, shortcut)
}

function takeUnlessUsed(index: number, shortcut: string): void {
  const owner = board.value.pads.findIndex((pad, at) => at !== index && pad?.shortcut === shortcut)
  if (owner < 0) completeCapture(index, shortcut)
  else capture.value = { refusal: `Pad ${owner + 1} already uses ${shortcutText(shortcut)}.` }
}

export function handleCaptureKey(index: number, event: KeyboardEvent): void {
  if (!capture.value) return
  event.preventDefault()
  event.stopPropagation()
  const bareKey = event.ctrlKey || event.altKey || event.shiftKey || event.metaKey ? '' : event.key
  const reading = shortcutFromEvent(event)
  if (bareKey === 'Escape' || bareKey === 'Tab') endCapture()
  else if (bareKey === 'Backspace' || bareKey === 'Delete') completeCapture(index, null)
  else if (reading && 'value' in reading) takeUnlessUsed(index, reading.value)
  else if (reading) capture.value = { refusal: reading.problem }
}
