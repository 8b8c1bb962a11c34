import { EventEmitter } from 'node:events'
import { pathToFileURL } from 'node:url'
import type { WindowEvents, WindowOptions } from '../desktop-shell.ts'
import { browserFor } from './browser/browser.ts'
import type { Page } from './browser/page.ts'
import { ipcMain } from './ipc.ts'
import { isPrevented } from './preventable.ts'
import { WebContents } from './web-contents.ts'
import { firstState, WindowFrame } from './window-frame.ts'

const openWindows = new Set<BrowserWindow>()

/** For the application, which ends with its last window. */
export const windowEvents = new EventEmitter<{ closed: []; 'all-closed': [] }>()

/** On the screen, in any window of ours. */
let lastPress: unknown[] = [0, 0]
ipcMain.on('pressed', (_event, ...place) => {
  lastPress = place
})

let lastId = 0

export class BrowserWindow extends EventEmitter<WindowEvents> {
  readonly id = ++lastId
  readonly webContents: WebContents
  #page: Page
  #frame: WindowFrame
  #parent?: BrowserWindow
  #isModal: boolean

  static getAllWindows(): BrowserWindow[] {
    return [...openWindows]
  }

  static fromWebContents({ id }: { id: number }): BrowserWindow | null {
    return BrowserWindow.getAllWindows().find(win => win.webContents.id === id) ?? null
  }

  /** `popup` is for this layer alone: a page that is open already. */
  constructor(options: WindowOptions = {}, popup?: Page) {
    super()
    const { title, icon, parent, modal = false, show = true, webPreferences = {} } = options
    const { partition, preload, disableBlinkFeatures, disableDialogs } = webPreferences
    this.#page = popup ?? browserFor(partition).openPage(firstState())
    this.#frame = new WindowFrame(this.#page.devtools, options, popup !== undefined)
    const ownPage = {
      preload,
      title,
      icon: typeof icon === 'string' ? pathToFileURL(icon).href : undefined,
      mayClose: () => this.#answerCloseButton(),
      onFront: () => this.#stepBack(),
    }
    this.webContents = new WebContents(this.#page, this.#frame.begun, partition ? undefined : ownPage)
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'))
    if (partition) this.#page.onPopup = page => this.#adopt(page, partition)
    if (disableBlinkFeatures === 'WebAuth') this.#hidePasskeys()
    if (disableDialogs) this.#dismissDialogs()
    if (options.focusable === false) this.#runUnseen(options)

    this.#parent = parent as BrowserWindow | undefined
    this.#isModal = modal
    openWindows.add(this)
    if (modal && this.#parent) this.#parent.#gateInput()
    // A new document takes input again. Its first element may come after the news of it, and its last before.
    for (const event of ['did-navigate', 'dom-ready'] as const)
      this.webContents.on(event, () => this.#gateInput())
    this.#page.devtools.on('close', () => this.#end())
    if (show) this.show()
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url)
  }

  loadFile(path: string, { query = {} }: { query?: Record<string, string> } = {}): Promise<void> {
    const url = pathToFileURL(path)
    url.search = String(new URLSearchParams(query))
    return this.loadURL(url.href)
  }

  reload = () => this.webContents.reload()
  /** A browser's window has no menu bar. */
  setMenuBarVisibility = () => {}
  showInactive = () => this.#frame.show()
  hide = () => this.#frame.hide()
  minimize = () => this.#frame.changeState('minimized')
  maximize = () => this.#frame.changeState('maximized')
  unmaximize = () => this.#frame.changeState('normal')
  restore = () => this.#frame.changeState('normal')
  isMinimized = () => this.isVisible() && this.#frame.state === 'minimized'
  isMaximized = () => this.#frame.state === 'maximized'
  isVisible = () => this.#frame.isVisible
  isDestroyed = () => !openWindows.has(this)

  show(): void {
    this.#frame.show()
    this.focus()
  }

  setOpacity(opacity: number): void {
    this.#frame.isTransparent = opacity === 0
  }

  focus(): void {
    const first = this.#question ?? this.#frame
    first.focus()
  }

  close(): void {
    if (!this.isDestroyed() && !isPrevented(this, 'close')) this.destroy()
  }

  destroy(): void {
    this.#page.close()
    this.#end()
  }

  #adopt(page: Page, partition: string): void {
    const options = { ...this.webContents.popupOptions, parent: this, webPreferences: { partition } }
    const popup = new BrowserWindow(options, page)
    this.webContents.emit('did-create-window', popup)
  }

  /** The browser can switch them off only for all its pages. A site looks for this before it offers one. */
  #hidePasskeys(): void {
    const source = 'delete window.PublicKeyCredential'
    this.#page.devtools.send('Page.addScriptToEvaluateOnNewDocument', { source })
  }

  /** A page stands still for as long as its `alert` is open. */
  #dismissDialogs(): void {
    const { devtools } = this.#page
    devtools.on('Page.javascriptDialogOpening', () =>
      devtools.send('Page.handleJavaScriptDialog', { accept: false }),
    )
  }

  /** A window that nobody may use can end up minimised. Its page has to work as on a screen all the same. */
  #runUnseen({ width = 0, height = 0 }: WindowOptions): void {
    const { devtools } = this.#page
    devtools.send('Emulation.setFocusEmulationEnabled', { enabled: true })
    devtools.send('Emulation.setDeviceMetricsOverride', {
      width,
      height,
      deviceScaleFactor: 0,
      mobile: false,
    })
  }

  get #children(): BrowserWindow[] {
    return BrowserWindow.getAllWindows().filter(win => win.#parent === this)
  }

  /** The window that wants an answer before this one goes on. Behind this one, nobody would find it. */
  get #question(): BrowserWindow | undefined {
    return this.#children.find(win => win.#isModal && win.isVisible())
  }

  #answerCloseButton(): boolean {
    this.#question?.focus()
    return !this.#question && !isPrevented(this, 'close')
  }

  /** The taskbar lists hidden windows too. */
  #stepBack(): void {
    this.#frame.keepHidden()
    this.#question?.focus()
  }

  /** Not by ignoring its input: then the page wouldn't notice either that somebody has brought its window forward. */
  #gateInput(): void {
    const isWaiting = this.#children.some(win => win.#isModal)
    const expression = `document.documentElement?.toggleAttribute('inert', ${isWaiting})`
    this.#page.devtools.send('Runtime.evaluate', { expression })
  }

  #end(): void {
    if (!openWindows.delete(this)) return
    for (const child of this.#children) child.destroy()
    if (this.#isModal && this.#parent && !this.#parent.isDestroyed()) {
      this.#parent.#gateInput()
      this.#parent.webContents.send('uncovered', ...lastPress)
      this.#parent.focus()
    }
    this.emit('closed')
    windowEvents.emit('closed')
    if (!openWindows.size) windowEvents.emit('all-closed')
  }
}
