import { randomUUID } from 'node:crypto'
import { createTurns } from '#contracts/in-turn.ts'
import type { WindowOptions } from '../desktop-shell.ts'
import type { DevTools } from './browser/devtools.ts'
import { hasScreen, OFF_SCREEN } from './browser/screen.ts'
import { leaveTaskbar } from './taskbar/index.ts'

interface Bounds {
  left?: number
  top?: number
  width?: number
  height?: number
  windowState?: 'normal' | 'minimized' | 'maximized' | 'fullscreen'
}

const SCREEN =
  '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })'

/** On Linux it comes on top of a window's bounds, and it holds the only close button. */
const TITLE_BAR_HEIGHT = process.platform === 'linux' ? 36 : 0

const PLACE_CHECKS_MS = [100, 400, 1000, 3000]
/** Narrower than anybody would make a window. */
const SLIVER_WIDTH = 50

/** Some window managers bring every new window into view. There, a window that is to stay hidden is minimised. */
let canHideOffScreen = true

/** How a new window begins. */
export const firstState = () => (canHideOffScreen ? 'normal' : 'minimized')

/** The window around a page. What is done to it happens in the order in which it was asked for. */
export class WindowFrame {
  #devtools: DevTools
  #options: WindowOptions
  readonly #inTurn = createTurns()
  /** Where the window stands while it is shown. */
  #place: Bounds = {}
  #isHidden = true
  isVisible = false
  /** The browser has no such windows, so one stays out of sight instead. */
  isTransparent = false
  state: Bounds['windowState'] = 'normal'
  /** Until then, a page that nobody is to see stays blank. */
  readonly begun?: Promise<unknown>

  /** A popup is on the screen already, as small as each new window of the browser begins. */
  constructor(devtools: DevTools, options: WindowOptions, isPopup = false) {
    this.#devtools = devtools
    this.#options = options
    if (options.skipTaskbar && hasScreen()) this.#step(() => this.#leaveTaskbar())
    // Asked while the page is still blank: later ones come and go.
    const screen = devtools.send('Runtime.evaluate', { expression: SCREEN, returnByValue: true })
    devtools.on('Page.frameResized', () => this.#step(() => this.#keepLimits()))
    this.#step(async () => {
      this.#findPlace((await screen).result.value)
      if (!isPopup) await this.#putAway()
    })
    if (options.skipTaskbar) this.begun = this.#inTurn(() => {})
  }

  show(): void {
    this.isVisible = true
    if (!this.isTransparent) this.#step(() => this.#reveal())
  }

  hide(): void {
    this.isVisible = false
    this.#step(() => this.#conceal())
  }

  /** Puts a hidden window away again that somebody has brought out. */
  keepHidden(): void {
    this.#step(async () => {
      if (!this.#isHidden) return
      const { left, windowState } = await this.#read()
      if (left !== OFF_SCREEN && windowState !== 'minimized') await this.#set({ windowState: 'minimized' })
    })
  }

  focus(): void {
    this.#step(() => this.#devtools.send('Page.bringToFront'))
  }

  changeState(windowState: 'normal' | 'minimized' | 'maximized'): void {
    this.state = windowState
    this.#step(() => this.#set({ windowState }))
  }

  #step(work: () => Promise<unknown>): void {
    // A window that has closed meanwhile needs nothing more.
    this.#inTurn(work).catch(() => {})
  }

  async #read(): Promise<Bounds> {
    const { bounds } = await this.#devtools.send('Browser.getWindowForTarget')
    this.state = bounds.windowState
    return bounds
  }

  async #set(bounds: Bounds): Promise<void> {
    this.state = bounds.windowState ?? this.state
    const { windowId } = await this.#devtools.send('Browser.getWindowForTarget')
    await this.#devtools.send('Browser.setWindowBounds', { windowId, bounds })
  }

  #findPlace(screen: Required<Bounds>): void {
    // In the middle of the screen, and no larger than it.
    const width = Math.min(this.#options.width ?? 800, screen.width)
    const height = Math.min(this.#options.height ?? 600, screen.height - 2 * TITLE_BAR_HEIGHT)
    const left = this.#options.x ?? screen.left + Math.round((screen.width - width) / 2)
    const top = this.#options.y ?? screen.top + Math.round((screen.height - height) / 2)
    this.#place = { left, top, width, height }
  }

  /** The system knows its windows by their titles alone. */
  #leaveTaskbar(): Promise<unknown> {
    const mark = randomUUID()
    const expression = `document.title = '${mark}'`
    // Once more for each look: the blank page may have arrived only after the first.
    return leaveTaskbar(mark, () => this.#devtools.send('Runtime.evaluate', { expression }))
  }

  async #putAway(): Promise<void> {
    const { width, height } = this.#place
    const present = await this.#read()
    if (present.left !== OFF_SCREEN) canHideOffScreen = false
    await this.#set(canHideOffScreen ? { width, height } : { windowState: 'minimized' })
  }

  async #reveal(): Promise<void> {
    const { windowState } = await this.#read()
    if (windowState === 'minimized') await this.#set({ windowState: 'normal' })
    if (!this.#isHidden) return
    this.#isHidden = false
    await this.#set(this.#place)
    if (canHideOffScreen) return
    for (const delayMs of PLACE_CHECKS_MS)
      setTimeout(() => this.#step(() => this.#placeAgain()), delayMs).unref()
  }

  /** A window manager that was still busy with the new window puts back the size that it began with. */
  async #placeAgain(): Promise<void> {
    const { width = 0, windowState } = await this.#read()
    if (!this.#isHidden && windowState === 'normal' && width < SLIVER_WIDTH) await this.#set(this.#place)
  }

  async #conceal(): Promise<void> {
    const { windowState, ...place } = await this.#read()
    this.#isHidden = true
    this.#place = place
    const isMovable = canHideOffScreen && windowState === 'normal'
    await this.#set(isMovable ? { left: OFF_SCREEN, top: OFF_SCREEN } : { windowState: 'minimized' })
  }

  /** The browser knows no smallest size, so a window that was made too small grows back. */
  async #keepLimits(): Promise<void> {
    const { width = 0, height = 0, windowState } = await this.#read()
    if (windowState !== 'normal' || this.#isHidden) return
    const { resizable, minWidth = 0, minHeight = 0 } = this.#options
    const wanted =
      resizable === false
        ? { width: this.#place.width, height: this.#place.height }
        : { width: Math.max(width, minWidth), height: Math.max(height, minHeight) }
    if (wanted.width !== width || wanted.height !== height) await this.#set(wanted)
  }
}
