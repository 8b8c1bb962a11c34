import type * as Electron from 'electron'

/**
 * The part of Electron's API that we use, cut out of its published types. `index.ts` hands out something of this
 * shape whatever runs us: what isn't listed here can't be called, and a new member is one more name.
 */
export interface DesktopShell {
  app: App
  BrowserWindow: typeof BrowserWindow
  dialog: Dialog
  globalShortcut: GlobalShortcut
  ipcMain: IpcMain
  nativeTheme: Pick<Electron.NativeTheme, 'themeSource'>
  net: Pick<Electron.Net, 'fetch'>
  safeStorage: SafeStorage
  screen: { getPrimaryDisplay(): Pick<Electron.Display, 'workAreaSize'> }
  session: {
    defaultSession: Pick<Electron.Session, 'clearCache'>
    fromPartition(partition: string): Session &
      Pick<Electron.Session, 'setPermissionRequestHandler'> & {
        on(event: 'will-download', listener: (event: Preventable) => void): unknown
      }
  }
  shell: Pick<Electron.Shell, 'openExternal'>
}

/** An event that its listener can call off. */
export type Preventable = Pick<Electron.Event, 'preventDefault'>

export interface AppEvents {
  /** Another start of the application was stopped by this one's lock. */
  'second-instance': []
  'window-all-closed': []
  activate: []
  'before-quit': [event: Preventable]
  'will-quit': [event: Preventable]
}

export type App = Emits<AppEvents> &
  Pick<
    Electron.App,
    | 'exit'
    | 'getName'
    | 'getVersion'
    | 'isPackaged'
    | 'quit'
    | 'requestSingleInstanceLock'
    | 'setAppUserModelId'
    | 'setName'
    | 'whenReady'
  > & { getAppMetrics(): ProcessMetric[]; getPath(name: 'userData' | 'downloads'): string }

/** Memory is counted in KiB, whatever the name says. */
export type ProcessMetric = { pid: number; memory: Pick<Electron.MemoryInfo, 'privateBytes'> }

export interface WindowEvents {
  close: [event: Preventable]
  closed: []
  'page-title-updated': [event: Preventable]
  'ready-to-show': []
}

type WindowFrame = Pick<
  Electron.BaseWindow,
  | 'close'
  | 'destroy'
  | 'focus'
  | 'hide'
  | 'id'
  | 'isDestroyed'
  | 'isMaximized'
  | 'isMinimized'
  | 'isVisible'
  | 'maximize'
  | 'minimize'
  | 'restore'
  | 'setMenuBarVisibility'
  | 'setOpacity'
  | 'show'
  | 'showInactive'
  | 'unmaximize'
>

export interface BrowserWindow
  extends Emits<WindowEvents>,
    WindowFrame,
    Pick<Electron.BrowserWindow, 'loadFile' | 'loadURL' | 'reload'> {
  webContents: WebContents
}

/** Declared as a class because only constructors may take a narrower type than Electron's own. */
export declare class BrowserWindow {
  constructor(options?: WindowOptions)
  static fromWebContents(webContents: WebContents): BrowserWindow | null
  static getAllWindows(): BrowserWindow[]
}

/** Those that concern looks are wishes: the window of a browser keeps its frame. */
export type WindowOptions = Pick<
  Electron.BrowserWindowConstructorOptions,
  | 'autoHideMenuBar'
  | 'backgroundColor'
  | 'focusable'
  | 'frame'
  | 'hasShadow'
  | 'height'
  | 'icon'
  | 'minHeight'
  | 'minWidth'
  | 'modal'
  | 'resizable'
  | 'show'
  | 'skipTaskbar'
  | 'title'
  | 'transparent'
  | 'width'
  | 'x'
  | 'y'
> & { parent?: WindowFrame; webPreferences?: PagePreferences }

export type PagePreferences = Pick<
  Electron.WebPreferences,
  | 'autoplayPolicy'
  | 'backgroundThrottling'
  | 'contextIsolation'
  | 'devTools'
  | 'disableBlinkFeatures'
  | 'disableDialogs'
  | 'nodeIntegration'
  | 'partition'
  | 'preload'
  | 'sandbox'
  | 'webSecurity'
>

export interface PageEvents {
  'before-input-event': [event: Preventable, input: Electron.Input]
  'context-menu': [event: Preventable]
  /** A window that the page was allowed to open. */
  'did-create-window': [window: BrowserWindow]
  'did-fail-load': [
    event: unknown,
    errorCode: number,
    errorDescription: string,
    validatedURL: string,
    isMainFrame: boolean,
  ]
  'did-finish-load': []
  'did-navigate': [event: unknown, url: string]
  'did-navigate-in-page': [event: unknown, url: string]
  'did-start-loading': []
  'did-stop-loading': []
  'dom-ready': []
  'render-process-gone': [event: unknown, details: Pick<Electron.RenderProcessGoneDetails, 'reason'>]
  'will-navigate': [event: Preventable & { url: string }]
}

export type WebContents = Emits<PageEvents> &
  Pick<
    Electron.WebContents,
    | 'executeJavaScript'
    | 'getOSProcessId'
    | 'getURL'
    | 'id'
    | 'isCrashed'
    | 'isDestroyed'
    | 'isLoading'
    | 'reload'
    | 'send'
    | 'setAudioMuted'
    | 'setUserAgent'
  > & {
    debugger: Debugger
    mainFrame: Frame
    sendInputEvent(event: KeyEvent): void
    setWindowOpenHandler(handler: (details: { url: string }) => WindowOpenAnswer): void
  }

export type Frame = Pick<Electron.WebFrameMain, 'url'> & { parent: Frame | null }

export interface KeyEvent {
  type: 'keyDown' | 'keyUp'
  keyCode: 'Enter'
}

export type WindowOpenAnswer =
  { action: 'allow'; overrideBrowserWindowOptions?: WindowOptions } | { action: 'deny' }

export interface DebuggerEvents {
  detach: [event: unknown, reason: string]
  message: [event: unknown, method: string, params: unknown]
}

export type Debugger = Emits<DebuggerEvents> &
  Pick<Electron.Debugger, 'attach' | 'detach' | 'isAttached' | 'sendCommand'>

export interface Dialog {
  showMessageBox(options: MessageBoxOptions): Promise<{ response: number }>
  showMessageBox(owner: WindowFrame, options: MessageBoxOptions): Promise<{ response: number }>
  showSaveDialog(owner: WindowFrame, options: SaveDialogOptions): Promise<Electron.SaveDialogReturnValue>
}

export type MessageBoxOptions = Pick<
  Electron.MessageBoxOptions,
  'type' | 'title' | 'message' | 'detail' | 'buttons' | 'defaultId' | 'cancelId' | 'noLink'
>

export type SaveDialogOptions = Pick<
  Electron.SaveDialogOptions,
  'title' | 'buttonLabel' | 'defaultPath' | 'filters'
>

/** What the system knows of a key event. It stays true however late a busy machine lets us hear of it. */
export interface KeyPress {
  /** Milliseconds on the system's own clock: good for comparing presses only. */
  time: number
  /** Absent where the system doesn't say. */
  isRepeat?: boolean
}

export interface GlobalShortcut extends Pick<Electron.GlobalShortcut, 'isRegistered' | 'unregister'> {
  /** Electron tells the callback nothing. */
  register(accelerator: string, callback: (press?: KeyPress) => void): boolean
}

/** Names the page that speaks, so that a handler can refuse it. */
export interface PageMessage {
  sender: WebContents
  /** Null when the page has moved on since. */
  senderFrame: Frame | null
}

export interface IpcMain {
  handle(channel: string, listener: (event: PageMessage, ...args: unknown[]) => unknown): void
  on(channel: string, listener: (event: PageMessage, ...args: unknown[]) => void): unknown
}

export type SafeStorage = Pick<
  Electron.SafeStorage,
  'decryptString' | 'encryptString' | 'isEncryptionAvailable'
>

export interface Session {
  /** With the session's cookies. A failure is an error whose message names the browser's own, such as "net::ERR_FAILED". */
  fetch(address: string, options?: RequestInit): Promise<Response>
  clearStorageData(options: { storages: ['cookies'] }): Promise<void>
  cookies: { get(filter: { url: string; name?: string }): Promise<Cookie[]> }
}

export type Cookie = Pick<
  Electron.Cookie,
  'name' | 'value' | 'domain' | 'path' | 'secure' | 'httpOnly' | 'session' | 'expirationDate'
>

type EventMap<Events> = Record<keyof Events, unknown[]>

type Overloads<Events extends EventMap<Events>> = {
  [Event in keyof Events]: (
    overload: (event: Event, listener: (...args: Events[Event]) => void) => unknown,
  ) => void
}[keyof Events] extends (overload: infer All) => void
  ? All
  : never

/** Electron declares each event as an overload; so must we, or its classes wouldn't fit. */
export interface Emits<Events extends EventMap<Events>> {
  on: Overloads<Events>
  once: Overloads<Events>
  off: Overloads<Events>
}
