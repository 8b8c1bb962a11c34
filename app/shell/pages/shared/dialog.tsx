import './dialog.css'
import type { ComponentChildren, TargetedKeyboardEvent } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'

interface DialogProps {
  label: string
  className?: string
  /** Gets the value of the button that closed the dialog; Escape and a click beside it leave it empty. */
  onClose(answer: string): void
  children: ComponentChildren
}

/** After a click on its text, no button has the focus: Enter then presses the one that had it first. */
function pressFirst({ key, target, currentTarget }: TargetedKeyboardEvent<HTMLDialogElement>) {
  if (key === 'Enter' && target === currentTarget)
    currentTarget.querySelector<HTMLElement>('[autofocus]')?.click()
}

/**
 * A dialog over the whole window, closed by every button in it. The browser's own element keeps the focus inside
 * and gives it back afterwards.
 */
export function Dialog({ label, className = '', onClose, children }: DialogProps) {
  const dialog = useRef<HTMLDialogElement>(null)
  useLayoutEffect(() => dialog.current!.showModal(), [])
  return (
    <dialog
      ref={dialog}
      aria-label={label}
      closedby="any"
      onKeyDown={pressFirst}
      onClose={event => onClose(event.currentTarget.returnValue)}
    >
      <form method="dialog" class={className}>
        {children}
      </form>
    </dialog>
  )
}
