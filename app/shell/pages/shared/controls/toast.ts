export type ToastType = 'default' | 'success' | 'warning' | 'error'

const FADE_MS = 300
const MAX_TOASTS = 5

let stack: HTMLElement | undefined

/** A short notice in the corner of the window. */
export function toast(message: string, type: ToastType = 'default', duration = 3000): void {
  if (!stack) {
    stack = document.createElement('div')
    stack.className = 'toasts'
    stack.popover = 'manual'
    stack.setAttribute('role', 'status')
    document.body.append(stack)
  }
  const notice = document.createElement('div')
  notice.className = `toast toast-${type}`
  notice.textContent = message
  stack.append(notice)
  if (stack.childElementCount > MAX_TOASTS) stack.firstElementChild!.remove()
  // Shown anew, it lies above a dialog that has opened since.
  stack.hidePopover()
  stack.showPopover()
  setTimeout(() => {
    notice.classList.add('leaving')
    setTimeout(() => notice.remove(), FADE_MS)
  }, duration)
}
