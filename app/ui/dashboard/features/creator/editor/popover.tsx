import type { ComponentChildren } from 'preact'
import { useId, useRef, useState } from 'preact/hooks'

interface PopoverProps {
  /** What stands on the button that opens it. */
  opener: ComponentChildren
  openerClass: string
  label: string
  class: string
  disabled?: boolean
  /** Drawn only while it is open. */
  children(close: () => void): ComponentChildren
}

/** The browser's own: one is open at a time, and Escape or a press beside it closes it and gives the focus back. */
export function Popover({ opener, openerClass, label, disabled, children, ...rest }: PopoverProps) {
  const id = useId()
  const box = useRef<HTMLDivElement>(null)
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <button
        type="button"
        class={openerClass}
        popovertarget={id}
        aria-expanded={isOpen}
        disabled={disabled}
        // The second half of a double-click would close it again.
        onClick={event => event.detail > 1 && event.preventDefault()}
      >
        {opener}
      </button>
      <div
        ref={box}
        id={id}
        popover="auto"
        role="dialog"
        aria-label={label}
        class={`popover ${rest.class}`}
        onBeforeToggle={event => event.newState === 'open' && setOpen(true)}
        // Not before it is closed: the focus goes back to the button only from what is still there.
        onToggle={event => setOpen(event.newState === 'open')}
      >
        {isOpen && children(() => box.current?.hidePopover())}
      </div>
    </>
  )
}
