import { type ComponentChildren, render, type TargetedEvent, type TargetedKeyboardEvent } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { Button, IconButton } from './button.tsx'
import { noteDialog } from './double-press.ts'
import { takeNoPressYet } from './unread.ts'

interface DialogProps {
  title: string
  /** What a screen reader calls it, where that is not the title. */
  name?: string
  /** A few words above the title, and a sentence below it. */
  kicker?: string
  text?: string
  size?: 'small' | 'medium' | 'large'
  class?: string
  /** Buttons, mostly. They stay in sight while the content scrolls. */
  footer?: ComponentChildren
  closeLabel?: string
  /** What it asks must have been read before a press answers it. A form or a list of choices takes clicks and keys at once. */
  isQuestion?: boolean
  /** Escape, the cross, or a click beside it. The dialog is open for as long as it is drawn; without this, it has no way out. */
  onClose?(): void
  /** Enter in a field, or a `submit` button. */
  onSubmit?(): void
  children?: ComponentChildren
}

/** After a click on its text, no button has the focus: Enter then presses the one that had it first. */
function pressFirst({ key, target, currentTarget }: TargetedKeyboardEvent<HTMLDialogElement>) {
  if (key === 'Enter' && target === currentTarget)
    currentTarget.querySelector<HTMLElement>('[autofocus]')?.click()
}

/** A dialog over the whole window. It keeps the focus inside and gives it back afterwards. */
export function Dialog(props: DialogProps) {
  const {
    title,
    kicker,
    text,
    size = 'medium',
    footer,
    closeLabel = 'Close dialog',
    onClose,
    onSubmit,
    children,
  } = props
  const dialog = useRef<HTMLDialogElement>(null)
  useLayoutEffect(() => {
    const element = dialog.current!
    element.showModal()
    noteDialog()
    const takePresses = props.isQuestion && takeNoPressYet(element.firstElementChild!)
    return () => {
      if (takePresses) takePresses()
      // This gives the focus back; only taking the element away would not.
      element.close()
    }
  }, [])

  function askToClose(event: TargetedEvent<HTMLDialogElement>) {
    // A file chooser that is dismissed sends the same event.
    if (event.target !== event.currentTarget) return
    event.preventDefault()
    onClose?.()
  }

  function submit(event: Event) {
    event.preventDefault()
    onSubmit?.()
  }

  return (
    <dialog
      ref={dialog}
      class={`dialog ${props.class ?? ''}`}
      data-size={size}
      aria-label={props.name ?? title}
      // A stray click must not throw away a form that was filled in, nor the second half of a double-click any dialog.
      closedby="closerequest"
      onMouseDown={({ currentTarget }) => {
        if (!onSubmit) currentTarget.setAttribute('closedby', 'any')
      }}
      // The next step may be a form, or smaller than this one.
      onClick={({ currentTarget }) => currentTarget.setAttribute('closedby', 'closerequest')}
      onKeyDown={pressFirst}
      onCancel={askToClose}
      // The browser lets nobody refuse a second Escape.
      onClose={({ currentTarget }) => currentTarget.isConnected && currentTarget.showModal()}
    >
      <form noValidate onSubmit={submit}>
        <header>
          {kicker && <p class="kicker">{kicker}</p>}
          <h2>{title}</h2>
          {text && <p class="soft">{text}</p>}
        </header>
        {children && <div class="dialog-body stack">{children}</div>}
        {footer && <footer>{footer}</footer>}
        {onClose && (
          <IconButton class="dialog-close" kind="quiet" icon="close" label={closeLabel} onClick={onClose} />
        )}
      </form>
    </dialog>
  )
}

interface Question {
  title: string
  text: string
  /** The button that says yes names the deed: "Delete sound", not "OK". */
  action: string
  cancel?: string
  danger?: boolean
}

/** `if (await confirmAction({ … }))`. Every way out but the action's button is a no. */
export function confirmAction({
  title,
  text,
  action,
  cancel = 'Cancel',
  danger,
}: Question): Promise<boolean> {
  const host = document.body.appendChild(document.createElement('div'))
  return new Promise(resolve => {
    function answer(isYes: boolean) {
      render(null, host)
      host.remove()
      resolve(isYes)
    }
    const buttons = (
      <>
        <Button onClick={() => answer(false)}>{cancel}</Button>
        <Button kind={danger ? 'danger' : 'primary'} autofocus onClick={() => answer(true)}>
          {action}
        </Button>
      </>
    )
    render(
      <Dialog
        isQuestion
        title={title}
        text={text}
        size="small"
        footer={buttons}
        onClose={() => answer(false)}
      />,
      host,
    )
  })
}
