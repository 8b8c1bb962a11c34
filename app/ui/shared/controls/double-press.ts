import { isPress } from './unread.ts'

/**
 * A press that follows another at once, or that a held key adds, is meant for what the first one pressed: neither for a
 * dialog that has just come up under it, whose first field also keeps the focus, nor for what one has just uncovered, nor
 * for a dialog's next step, which has taken the place of the choice.
 */

const AT_ONCE_MS = 500
const SAME_PLACE_PX = 5

/** The last press that followed no other. */
let first = {
  /** The dialog that it pressed, or null for the page below. */
  layer: null as Element | null,
  /** The button under the mouse, or whatever else lay there. A key leaves this and the place alone. */
  target: null as Element | null,
  clientX: 0,
  clientY: 0,
  /** Not a number after the mouse, which counts its clicks by itself. */
  enteredAt: Number.NaN,
}
/** When the last dialog could first be seen. */
let seenAt = -AT_ONCE_MS
/** The click that belongs to it comes later. */
let isMouseRefused = false

/** Beside a game a dialog comes late, and whoever waits for it presses its button once more: too slowly for a double-click. */
export function noteDialog(): void {
  seenAt = Infinity
  // The first frame draws it. From the next one's time on a question counts too, so both let a press through at once.
  requestAnimationFrame(() =>
    requestAnimationFrame(frameAt => {
      seenAt = frameAt
    }),
  )
}

function isForOpener({ timeStamp, clientX, clientY }: MouseEvent): boolean {
  const distance = Math.hypot(clientX - first.clientX, clientY - first.clientY)
  return timeStamp - seenAt < AT_ONCE_MS && distance < SAME_PLACE_PX
}

function refuse(event: Event): void {
  event.preventDefault()
  event.stopPropagation()
}

function pressMouse(event: MouseEvent): void {
  const target = event.target as Element
  const layer = target.closest('dialog')
  if (event.detail <= 1 && !(layer && isForOpener(event))) {
    const { clientX, clientY } = event
    first = { layer, target: target.closest('button') ?? target, clientX, clientY, enteredAt: Number.NaN }
  }
  isMouseRefused = layer !== first.layer || (layer !== null && !first.target?.isConnected)
  if (isMouseRefused) refuse(event)
}

function pressKey(event: KeyboardEvent): void {
  if (!isPress(event)) return
  const layer = (event.target as Element).closest('dialog')
  const isSecond = event.repeat || event.timeStamp - Math.max(first.enteredAt, seenAt) < AT_ONCE_MS
  if (isSecond && layer !== first.layer) refuse(event)
  else first = { ...first, layer, enteredAt: event.timeStamp }
}

addEventListener('mousedown', pressMouse, true)
// A click that a key has made counts none.
addEventListener('click', event => isMouseRefused && event.detail > 0 && refuse(event), true)
addEventListener('keydown', pressKey, true)
