import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import type { KeyEvent, PageEvents, WindowOpenAnswer, WindowOptions } from '../desktop-shell.ts'
import type { DevTools } from './browser/devtools.ts'
import { isBlank, type Page } from './browser/page.ts'
import { hasScreen } from './browser/screen.ts'
import { Debugger } from './debugger.ts'
import { hideBrowser } from './hide-browser.ts'
import { answerRequest, receiveMessage } from './ipc.ts'
import { PageProcess } from './page-process.ts'
import { type FromPage, type PageOptions, preparePage, type ToPage } from './page-script.ts'
import { isPrevented } from './preventable.ts'

const BINDING = '__toCoreProcess'
const RECEIVER = '__fromCoreProcess'
const FRONT = 'front'

/** Electron passes on the browser's own numbers. This one stands for any failure. */
const ERR_FAILED = -2

const KEYS: Record<KeyEvent['keyCode'], object> = {
  Enter: { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r' },
}

export interface OwnPage extends Pick<PageOptions, 'title' | 'icon'> {
  preload?: string
  /** Asked when somebody presses the close button of the window's frame. */
  mayClose(): boolean
  /** The window has come to the front, by our doing or from the taskbar. */
  onFront(): void
}

let lastId = 0

/** The page in a window. One of ours gets a way to speak with us; any other is left as it is. */
export class WebContents extends EventEmitter<PageEvents> {
  readonly id = ++lastId
  readonly mainFrame = { url: '', parent: null }
  readonly debugger: Debugger
  /** How the window that the page has just been allowed to open should look. */
  popupOptions?: WindowOptions
  #devtools: DevTools
  /** Only once somebody has asked: it takes work to find. */
  #process?: PageProcess
  #page: Page
  /** A page that leaves before it has taken in what it was told forgets it. */
  #prepared: Promise<unknown>
  #load?: PromiseWithResolvers<void>
  #requestedUrl = ''
  /** Where the page is about to go. What the browser asks it then isn't about closing the window. */
  #nextUrl?: string
  /** False for the blank page of the beginning, and for the browser's own error pages. */
  #hasDocument = false
  #isLoading = false
  #isCrashed = false
  #isDestroyed = false
  #openWindow?: (details: { url: string }) => WindowOpenAnswer

  constructor(page: Page, frameBegun?: Promise<unknown>, own?: OwnPage) {
    super()
    this.#page = page
    this.#devtools = page.devtools
    this.debugger = new Debugger(page.devtools)
    this.#listen(page)
    this.#prepared = Promise.all([
      frameBegun,
      this.#devtools.send('Page.enable'),
      ...(own ? this.#prepare(page, own) : this.#guard(page)),
    ])
    // A window may close before anybody has loaded a page.
    this.#prepared.catch(() => {})
  }

  getURL = () => this.mainFrame.url
  isLoading = () => this.#isLoading
  isCrashed = () => this.#isCrashed
  isDestroyed = () => this.#isDestroyed

  /** 0 while it isn't known. Who has asked before the page arrives gets it from `dom-ready` on. */
  getOSProcessId(): number {
    this.#process ??= new PageProcess(this.#page)
    if (this.#hasDocument) this.#process.findIfUnknown()
    return this.#process.id
  }

  loadURL(url: string): Promise<void> {
    // Since it was made, the window may have been told more, and it takes that in one by one: with this answer it has.
    // Not ahead of a later page, since the one before may hang.
    if (!this.#requestedUrl)
      this.#prepared = Promise.all([this.#prepared, this.#devtools.send('Page.enable')])
    this.#requestedUrl = url
    this.#load = Promise.withResolvers()
    // Most callers don't wait: they hear of a failure through the page's events.
    this.#load.promise.catch(() => {})
    this.#prepared.then(() => this.#devtools.send('Page.navigate', { url })).catch(() => {})
    return this.#load.promise
  }

  reload(): void {
    if (this.mainFrame.url) {
      this.#devtools.send('Page.reload')
      return
    }
    // The browser ignores whoever asks twice for what is on its way.
    this.#devtools.send('Page.stopLoading')
    // A page that has crashed on its way here: the browser knows only the blank one of the beginning.
    this.#devtools.send('Page.navigate', { url: this.#requestedUrl })
  }

  async executeJavaScript(expression: string, userGesture = false): Promise<unknown> {
    // As in Electron, the script is for the page that was asked for and not for the one before.
    await this.#load?.promise.catch(() => {})
    const { result, exceptionDetails } = await this.#devtools.send('Runtime.evaluate', {
      expression,
      userGesture,
      awaitPromise: true,
      returnByValue: true,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result.value
  }

  send(channel: string, ...args: unknown[]): void {
    this.#post({ channel, args })
  }

  sendInputEvent({ type, keyCode }: KeyEvent): void {
    this.#devtools.send('Input.dispatchKeyEvent', { type, ...KEYS[keyCode] })
  }

  /** Other people's pages are silent from the start, and ours have to be heard. */
  setAudioMuted(): void {}

  /** On a screen, this browser is what people use, and another name would contradict its workers and its headers. */
  setUserAgent(userAgent: string): void {
    if (hasScreen()) return
    this.#devtools.send('Network.setUserAgentOverride', { userAgent })
  }

  setWindowOpenHandler(handler: (details: { url: string }) => WindowOpenAnswer): void {
    this.#openWindow = handler
  }

  #listen(page: Page): void {
    const { devtools } = page
    devtools.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
      if (frameId === page.id && disposition === 'currentTab') this.#nextUrl = url
    })
    devtools.on('Page.frameStartedNavigating', ({ frameId, url }) => {
      if (frameId === page.id) this.#nextUrl = url
    })
    devtools.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId !== page.id) return
      this.#isLoading = true
      this.emit('did-start-loading')
    })
    devtools.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId || isBlank(frame.url)) return
      const url = (frame.unreachableUrl ?? frame.url) + (frame.urlFragment ?? '')
      this.mainFrame.url = url
      this.#nextUrl = undefined
      this.#isCrashed = false
      this.#hasDocument = !frame.unreachableUrl
      if (this.#hasDocument) this.#process?.find()
      this.emit('did-navigate', {}, url)
      if (this.#hasDocument) return
      this.#load?.reject(new Error(`${url} could not be loaded.`))
      this.emit('did-fail-load', {}, ERR_FAILED, 'ERR_FAILED', url, true)
    })
    devtools.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== page.id) return
      this.mainFrame.url = url
      this.#nextUrl = undefined
      this.emit('did-navigate-in-page', {}, url)
    })
    devtools.on('Page.domContentEventFired', () => {
      if (!this.#hasDocument) return
      if (this.#process) void this.#process.found.then(() => this.emit('dom-ready'))
      else this.emit('dom-ready')
    })
    devtools.on('Page.loadEventFired', () => {
      if (!this.#hasDocument) return
      this.#load?.resolve()
      this.emit('did-finish-load')
    })
    devtools.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== page.id) return
      this.#isLoading = false
      this.#nextUrl = undefined
      this.emit('did-stop-loading')
    })
    devtools.on('Page.windowOpen', ({ url }) => {
      const answer = isBlank(url) ? { action: 'deny' as const } : this.#openWindow?.({ url })
      page.mayOpen = answer?.action !== 'deny'
      this.popupOptions = answer?.action === 'allow' ? answer.overrideBrowserWindowOptions : undefined
    })
    devtools.on('Inspector.targetCrashed', () => {
      this.#isCrashed = true
      this.emit('render-process-gone', {}, { reason: 'crashed' })
    })
    devtools.on('close', () => {
      this.#isDestroyed = true
      this.#load?.reject(new Error('The window has closed.'))
    })
  }

  #prepare(page: Page, { preload, mayClose, onFront, ...look }: OwnPage): Promise<unknown>[] {
    const devtools = this.#devtools
    devtools.on('Runtime.bindingCalled', ({ payload }) =>
      payload === FRONT ? onFront() : this.#receive(JSON.parse(payload)),
    )
    // A page may object to being closed only after somebody has used it.
    devtools.on('Page.domContentEventFired', () =>
      devtools.send('Runtime.evaluate', { expression: '0', userGesture: true }),
    )
    devtools.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return
      const url = this.#nextUrl
      this.#nextUrl = undefined
      // At once, so that nobody sees the browser's own question.
      devtools.send('Page.handleJavaScriptDialog', { accept: url ? this.#mayGoTo(url) : mayClose() })
    })

    const options: PageOptions = { binding: BINDING, receiver: RECEIVER, front: FRONT, ...look }
    const script = preload ? readFileSync(preload, 'utf8') : ''
    const source = `(${preparePage})(${JSON.stringify(options)}, require => {${script}\n})`
    return [
      devtools.send('Runtime.enable'),
      devtools.send('Runtime.addBinding', { name: BINDING }),
      // At once as well: the blank page of the beginning can hand its global object on to ours.
      devtools.send('Page.addScriptToEvaluateOnNewDocument', { source, runImmediately: true }),
      page.runInEveryFrame(`(${hideBrowser})()`),
    ]
  }

  async #receive(message: FromPage): Promise<void> {
    const event = { sender: this, senderFrame: this.mainFrame }
    const { id } = message
    if (id === undefined) return receiveMessage(event, message)
    try {
      this.#post({ id, value: await answerRequest(event, message) })
    } catch (error) {
      this.#post({ id, error: (error as Error).message })
    }
  }

  #post(message: ToPage): void {
    this.#devtools.send('Runtime.evaluate', { expression: `${RECEIVER}(${JSON.stringify(message)})` })
  }

  /** Other people's pages aren't asked to leave, so what they ask for is held on its way. */
  #guard(page: Page): Promise<unknown>[] {
    const { devtools } = page
    devtools.on('Fetch.requestPaused', ({ requestId, frameId, request, redirectedRequestId }) => {
      if (frameId !== page.id || redirectedRequestId || this.#mayGoTo(request.url))
        devtools.send('Fetch.continueRequest', { requestId })
      else devtools.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    })
    return [devtools.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] })]
  }

  #mayGoTo(url: string): boolean {
    const isOurWish = url === this.#requestedUrl
    return isOurWish || !isPrevented(this, 'will-navigate', { url })
  }
}
