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
  const draft = useRef<{ text: string; reading: Reading<Value>; isFresh: boolean } | null>(null)
  const lastValue = useRef(value)
  const [, redraw] = useReducer<number, void>(count => count + 1, 0)

  if (draft.current) {
    const { reading, isFresh } = draft.current
    // The change that follows a keystroke is its echo, even if the owner has tidied it.
    const isEcho = isFresh || ('value' in reading && reading.value === value)
    draft.current.isFresh = false
    if (!isEcho && !Object.is(value, lastValue.current)) draft.current = null
  }
  lastValue.current = value

  const reading = draft.current?.reading
  return {
    text: draft.current?.text,
    problem: reading && 'problem' in reading ? reading.problem : undefined,
    type(text: string) {
      const reading = read(text)
      draft.current = { text, reading, isFresh: true }
      redraw()
      if ('value' in reading) onChange(reading.value)
    },
    drop() {
      draft.current = null
      redraw()
    },
  }
}
