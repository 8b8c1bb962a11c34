export type ToastType = 'default' | 'success' | 'warning' | 'error'

const FADE_MS = 300
const MAX_TOASTS = 5

let stack: HTMLElement | undefined

interface ToastAction {
  label: string
  onClick(): void
}

/** A short notice in the corner of the window, with one button at most. */
export function toast(
  message: string,
  type: ToastType = 'default',
  duration = 3000,
  action?: ToastAction,
): void {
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
  if (action) {
    const button = document.createElement('button')
    button.type = 'button'
    button.className = 'button small'
    button.textContent = action.label
    button.onclick = () => {
      notice.remove()
      action.onClick()
    }
    notice.append(button)
  }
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
