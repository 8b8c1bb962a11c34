import { setTimeout as wait } from 'node:timers/promises'
import koffi from 'koffi'

const LOOKS = 100
const LOOK_EVERY_MS = 30
const BROWSER_WINDOW = 'Chrome_WidgetWin_1'
const EXTENDED_STYLE = -20
/** A tool window has no button in the taskbar and no place in Alt+Tab, unless the other style insists on them. */
const TOOL_WINDOW = 0x80
const APP_WINDOW = 0x4_0000
const HIDE = 0
const SHOW_INACTIVE = 8

const user32 = koffi.load('user32.dll')
const findWindow = user32.func('void * __stdcall FindWindowExW(void *, void *, str16, str16)')
const getTitle = user32.func('int __stdcall GetWindowTextW(void *, void *, int)')
const getStyle = user32.func('intptr __stdcall GetWindowLongPtrW(void *, int)')
const setStyle = user32.func('intptr __stdcall SetWindowLongPtrW(void *, int, intptr)')
const showWindow = user32.func('int __stdcall ShowWindow(void *, int)')

function find(mark: string): unknown {
  const title = Buffer.alloc(1024)
  let window: unknown = null
  do {
    window = findWindow(null, window, BROWSER_WINDOW, null)
    const length = window ? getTitle(window, title, title.length / 2) : 0
    if (title.toString('utf16le', 0, length * 2).includes(mark)) return window
  } while (window)
  return null
}

export async function leaveTaskbar(mark: string, putMark: () => Promise<unknown>): Promise<void> {
  for (let count = 0; count < LOOKS; count++) {
    await putMark()
    const window = find(mark)
    if (window) {
      // The taskbar looks at the style only as a window appears.
      showWindow(window, HIDE)
      setStyle(window, EXTENDED_STYLE, (Number(getStyle(window, EXTENDED_STYLE)) & ~APP_WINDOW) | TOOL_WINDOW)
      showWindow(window, SHOW_INACTIVE)
      return
    }
    await wait(LOOK_EVERY_MS)
  }
}
