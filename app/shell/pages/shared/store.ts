import { useLayoutEffect, useState } from 'preact/hooks'

/** One value that several parts of a page draw from. */
export interface Store<Value> {
  get(): Value
  set(value: Value): void
  subscribe(listener: () => void): () => void
}

export function createStore<Value>(initial: Value): Store<Value> {
  let current = initial
  const listeners = new Set<() => void>()
  return {
    get: () => current,
    set(value) {
      current = value
      for (const listener of listeners) listener()
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

export function useStore<Value>(store: Store<Value>): Value {
  const [, redraw] = useState({})
  // Before anything else can run: a change between drawing and listening would never be shown.
  useLayoutEffect(() => store.subscribe(() => redraw({})), [store])
  return store.get()
}
