import { useReducer, useRef } from 'preact/hooks'

/** What a text means, or why it means nothing yet. */
export type Reading<Value> = { value: Value } | { problem: string }

/**
 * Keeps what is being typed apart from the value. The text stands as it was typed, only whole values are handed on,
 * and a value that comes from elsewhere (a reset, another row picked) replaces the text.
 */
export function useDraft<Value>(
  value: Value,
  onChange: (value: Value) => void,
  read: (text: string) => Reading<Value>,
) {
  const draft = useRef<{ text: string; problem?: string; meant: Value; isFresh: boolean } | null>(null)
  const beforeTyping = useRef(value)
  const lastValue = useRef(value)
  const [, redraw] = useReducer<number, void>(count => count + 1, 0)

  if (draft.current) {
    // The change that follows a keystroke is its echo, even if the owner has tidied it.
    const isEcho = draft.current.isFresh || Object.is(draft.current.meant, value)
    draft.current.isFresh = false
    if (!isEcho && !Object.is(value, lastValue.current)) draft.current = null
  }
  if (!draft.current) beforeTyping.current = value
  lastValue.current = value

  function drop() {
    draft.current = null
    redraw()
  }

  return {
    text: draft.current?.text,
    problem: draft.current?.problem,
    type(text: string) {
      const reading = read(text)
      const held = draft.current ? draft.current.meant : value
      // Of "25k" nobody meant the 25 that it began with.
      const meant = 'value' in reading ? reading.value : beforeTyping.current
      draft.current = { text, meant, isFresh: true, ...('problem' in reading && reading) }
      redraw()
      if ('value' in reading || !Object.is(meant, held)) onChange(meant)
    },
    drop,
    /** For whoever leaves the field: shows the value as its owner has tidied it. A refused text stays, explained. */
    settle() {
      if (draft.current && !draft.current.problem) drop()
    },
  }
}
