import './dialog.css'
import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'

interface DialogProps {
  label: string
  className?: string
  /** Gets the value of the button that closed the dialog; Escape and a click beside it leave it empty. */
  onClose(answer: string): void
  children: ComponentChildren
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
      onClose={event => onClose(event.currentTarget.returnValue)}
    >
      <form method="dialog" class={className}>
        {children}
      </form>
    </dialog>
  )
}
