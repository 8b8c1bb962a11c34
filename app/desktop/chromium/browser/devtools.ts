import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { CDPSession } from 'playwright-core'

/** Commands to a browser, or to one page of it, and what they tell. The protocol is published; so are these types. */
export type DevTools = Pick<CDPSession, 'send' | 'on' | 'off'>

interface Message {
  sessionId?: string
  id?: number
  result?: unknown
  error?: { message: string }
  method: string
  params: { sessionId?: string }
}

const GONE = 'The window has closed.'

/**
 * Speaks with a browser over the pipe that it was started with. Playwright could do this and much more, but takes
 * nearly half a second to load: a quarter of what a start may take.
 */
export class Connection {
  #toBrowser?: Writable
  /** By the browser's id for each. One that has yet to begin stands under itself. */
  #sessions = new Map<unknown, Session>()

  connect(toBrowser: Writable, fromBrowser: Readable): void {
    this.#toBrowser = toBrowser
    // Whoever writes to a browser that has just ended learns it from the other pipe.
    toBrowser.on('error', () => {})
    let begun = ''
    fromBrowser.setEncoding('utf8').on('data', (text: string) => {
      const [end, ...more] = text.split('\0')
      begun += end
      for (const next of more) {
        this.#receive(JSON.parse(begun))
        begun = next
      }
    })
  }

  close(): void {
    for (const session of this.#sessions.values()) session.close()
    this.#sessions.clear()
  }

  /** A conversation with the browser, or with a page that may not be there yet: until `begin`, commands wait. */
  open(): { devtools: DevTools; begin: (sessionId?: string) => void } {
    const session = new Session()
    this.#sessions.set(session, session)
    const begin = (sessionId?: string) => {
      this.#sessions.delete(session)
      this.#sessions.set(sessionId, session)
      session.begin(command => this.#toBrowser?.write(`${JSON.stringify({ ...command, sessionId })}\0`))
    }
    return { devtools: session as unknown as DevTools, begin }
  }

  #receive(message: Message): void {
    this.#sessions.get(message.sessionId)?.receive(message)
    if (message.method !== 'Target.detachedFromTarget') return
    const { sessionId } = message.params
    this.#sessions.get(sessionId)?.close()
    this.#sessions.delete(sessionId)
  }
}

interface Command {
  method: string
  params?: object
  answer: PromiseWithResolvers<unknown>
}

class Session extends EventEmitter {
  /** Those without an answer. When the browser has to be started once more, it hears them again. */
  #commands = new Map<number, Command>()
  #post?: (command: object) => void
  #lastId = 0

  begin(post: (command: object) => void): void {
    this.#post = post
    for (const [id, { method, params }] of this.#commands) post({ id, method, params })
  }

  send(method: string, params?: object): Promise<unknown> {
    const id = ++this.#lastId
    const answer = Promise.withResolvers<unknown>()
    // A window can go at any moment. Only who waits for an answer needs to hear that none will come.
    answer.promise.catch(() => {})
    this.#commands.set(id, { method, params, answer })
    this.#post?.({ id, method, params })
    return answer.promise
  }

  receive({ id, result, error, method, params }: Message): void {
    if (!id) {
      this.emit(method, params)
      this.emit('event', { method, params })
      return
    }
    const answer = this.#commands.get(id)?.answer
    this.#commands.delete(id)
    if (error) answer?.reject(new Error(error.message))
    else answer?.resolve(result)
  }

  close(): void {
    this.#post = () => this.#refuse()
    this.#refuse()
    this.emit('close')
  }

  #refuse(): void {
    for (const { answer } of this.#commands.values()) answer.reject(new Error(GONE))
    this.#commands.clear()
  }
}
