import type { ContextBridge, IpcRenderer, IpcRendererEvent } from 'electron'

/** With an id, the page waits for an answer. */
export interface FromPage {
  id?: number
  channel: string
  args: unknown[]
}

export type ToPage = { id: number; value?: unknown; error?: string } | { channel: string; args: unknown[] }

export interface PageOptions {
  /** The browser's function that reaches the core process. */
  binding: string
  /** Ours, which takes what comes back. A page that calls it speaks only to itself. */
  receiver: string
  /** What the page says when its window comes to the front. */
  front: string
  /** For a page that names none. */
  title?: string
  icon?: string
}

interface Electron {
  contextBridge: Pick<ContextBridge, 'exposeInMainWorld'>
  ipcRenderer: Pick<IpcRenderer, 'invoke' | 'send' | 'on' | 'off'>
}

type PushListener = (event: IpcRendererEvent, ...args: unknown[]) => void

/**
 * Runs in each of our pages before any script of its own, and gives the preload script what it finds in Electron.
 * It travels as text, so nothing in it may come from outside of it.
 */
export function preparePage(
  { binding, receiver, front, title, icon }: PageOptions,
  preload: (require: () => Electron) => void,
): void {
  const page = window as unknown as Record<string, unknown>
  const tell = page[binding] as (message: string) => void
  // Frames have it too. From here on only the preload script reaches the core process.
  delete page[binding]
  if (window !== top) return

  const answers = new Map<number, PromiseWithResolvers<unknown>>()
  let listeners: { channel: string; listener: PushListener }[] = []
  let lastId = 0

  const post = (message: FromPage) => tell(JSON.stringify(message))

  const receive = (message: ToPage) => {
    if ('channel' in message) {
      for (const { channel, listener } of listeners) {
        if (channel === message.channel) listener({} as IpcRendererEvent, ...message.args)
      }
      return
    }
    const answer = answers.get(message.id)
    answers.delete(message.id)
    if (message.error === undefined) answer?.resolve(message.value)
    else answer?.reject(new Error(message.error))
  }
  Object.defineProperty(page, receiver, { value: receive })

  const ipcRenderer = {
    invoke(channel: string, ...args: unknown[]) {
      const answer = Promise.withResolvers<unknown>()
      answers.set(++lastId, answer)
      post({ id: lastId, channel, args })
      return answer.promise
    },
    send(channel: string, ...args: unknown[]) {
      post({ channel, args })
    },
    on(channel: string, listener: PushListener) {
      listeners = [...listeners, { channel, listener }]
    },
    off(channel: string, listener: PushListener) {
      listeners = listeners.filter(other => other.channel !== channel || other.listener !== listener)
    },
  }
  const contextBridge = {
    exposeInMainWorld(name: string, api: object) {
      Object.defineProperty(page, name, { value: Object.freeze(api) })
    },
  }

  // The browser can't leave its frame off, so the page draws none.
  Object.defineProperty(page, 'hasSystemFrame', { value: true })
  // Whoever double-clicks "Cancel" in a window above this one would otherwise press what lies below it, too.
  let lastPress = { x: 0, y: 0, until: 0 }
  const isSecondHalf = (event: Event) =>
    event instanceof MouseEvent &&
    event.timeStamp < lastPress.until &&
    Math.hypot(event.screenX - lastPress.x, event.screenY - lastPress.y) < 5
  // None of its elements can be used while another window waits for an answer, but the page itself would still hear.
  const rest = (event: Event) => {
    if (!document.documentElement.inert && !isSecondHalf(event)) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'mousedown', 'click', 'keydown', 'keyup', 'paste', 'drop'])
    addEventListener(type, rest, { capture: true })
  addEventListener('mousedown', ({ screenX, screenY }) => ipcRenderer.send('pressed', screenX, screenY), true)
  ipcRenderer.on('uncovered', (_event, x, y) => {
    lastPress = { x: Number(x), y: Number(y), until: performance.now() + 500 }
  })
  let focused: Element | null = null
  const keepFocus = (changes: MutationRecord[]) => {
    const root = document.documentElement
    if (!changes.some(({ target }) => target === root)) return
    // Whoever goes back to the field that asked types on.
    if (focused instanceof HTMLElement && !root.inert) focused.focus()
    focused = root.inert ? document.activeElement : null
  }
  new MutationObserver(keepFocus).observe(document, { attributeFilter: ['inert'], subtree: true })
  addEventListener('focus', () => tell(front))
  addEventListener('visibilitychange', () => document.hidden || tell(front))

  addEventListener('DOMContentLoaded', () => {
    // Whoever closes the window or leads it elsewhere has to ask, and we answer. An earlier objection would be
    // lost together with the blank page of the beginning.
    addEventListener('beforeunload', event => event.preventDefault())
    document.title ||= title ?? ''
    if (icon && !document.querySelector('link[rel=icon]')) {
      const link = document.createElement('link')
      Object.assign(link, { rel: 'icon', href: icon })
      document.head.append(link)
    }
  })

  preload(() => ({ contextBridge, ipcRenderer }) as unknown as Electron)
}
