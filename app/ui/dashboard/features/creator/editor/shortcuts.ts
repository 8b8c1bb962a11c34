import type { RefObject } from 'preact'
import { useLayoutEffect } from 'preact/hooks'
import { keyName } from '../../../../shared/controls/shortcut-keys.ts'
import { usePanel } from '../../../frame/shown.ts'
import type { LayerStack } from './layer-stack.ts'

const ARROWS: Record<string, [number, number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** A slider or a switch keeps the focus after its use, but needs none of our keys other than the arrows. */
const TAKES_TEXT = `input:not([type=range], [type=checkbox], [type=radio], [type=color]), textarea, [contenteditable],
  .font-field`

/** Among them a press on the stage: a layer that is just being dragged must not be deleted or undone. */
const KEEPS_THE_KEYS = 'dialog[open], .creator-editor :popover-open, .stage-surface:active'

function isKeyboardBlocked({ key }: KeyboardEvent): boolean {
  const takesKey = key in ARROWS ? `${TAKES_TEXT}, input, select` : TAKES_TEXT
  return Boolean(document.activeElement?.closest(takesKey) || document.querySelector(KEEPS_THE_KEYS))
}

function actionOf(event: KeyboardEvent, stack: LayerStack, surface: HTMLElement): (() => void) | undefined {
  const command = event.ctrlKey || event.metaKey ? keyName(event).toLowerCase() : ''
  if (command === 'z') return stack.undo
  if (command === 'v') return stack.paste
  const layer = stack.selected.value
  if (!layer) return
  if (command === 'c') return stack.copy
  if (event.key === 'Delete' || event.key === 'Backspace') return () => stack.remove(layer.id)
  const arrow = ARROWS[event.key]
  if (!arrow) return
  const pixels = event.shiftKey ? 10 : 1
  const { width, height } = surface.getBoundingClientRect()
  return () => stack.nudge((arrow[0] * pixels * 100) / width, (arrow[1] * pixels * 100) / height)
}

export function useShortcuts(stack: LayerStack, surface: RefObject<HTMLElement | null>): void {
  const { shown } = usePanel()
  useLayoutEffect(() => {
    if (!shown) return
    function press(event: KeyboardEvent) {
      const action = !isKeyboardBlocked(event) && actionOf(event, stack, surface.current!)
      if (!action) return
      event.preventDefault()
      // Held a moment too long, any other key would undo more than can be done again, or paste a pile of copies.
      if (!event.repeat || event.key in ARROWS) action()
    }
    const listeners = new AbortController()
    const { signal } = listeners
    addEventListener('keydown', press, { signal })
    // One colour picked after the other, or a picture taken out as soon as it was there.
    addEventListener('pointerdown', stack.endStep, { capture: true, signal })
    return () => listeners.abort()
  }, [shown, stack])
}
