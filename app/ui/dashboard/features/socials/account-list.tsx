import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import type { SocialAccount } from '#contracts/settings/socials-overlay.ts'
import { IconButton } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { AccountFields, nameOf } from './account-fields.tsx'
import { edit, edited, isBlank } from './editing.ts'

const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 }

export function AccountList() {
  const { accounts } = edited.value
  const list = useRef<HTMLUListElement>(null)
  const [drag, setDrag] = useState<{ from: number; over?: number }>()
  const justMoved = useRef('')

  // An element that is put elsewhere loses the focus.
  useLayoutEffect(() => {
    if (!justMoved.current) return
    list.current?.querySelector<HTMLElement>(`[data-platform="${justMoved.current}"] .socials-grip`)?.focus()
    justMoved.current = ''
  })

  function move(from: number, to: number): void {
    const account = accounts[from]
    if (!account || !accounts[to] || from === to) return
    justMoved.current = account.platform
    edit({ accounts: accounts.toSpliced(from, 1).toSpliced(to, 0, account) })
  }

  function grip(index: number) {
    return {
      onKeyDown(event: KeyboardEvent) {
        const step = STEPS[event.key]
        if (!step) return
        event.preventDefault()
        move(index, index + step)
      },
      // Only the grip drags, so that text in a row can still be selected.
      onDragStart({ dataTransfer }: DragEvent) {
        dataTransfer!.effectAllowed = 'move'
        dataTransfer!.setDragImage(list.current!.children[index]!, 16, 24)
        setDrag({ from: index })
      },
      onDragEnd: () => setDrag(undefined),
    }
  }

  const dropZone = (index: number) =>
    drag && {
      onDragOver(event: DragEvent) {
        event.preventDefault()
        if (drag.over !== index) setDrag({ ...drag, over: index })
      },
      onDragLeave: () => setDrag({ from: drag.from }),
      onDrop(event: DragEvent) {
        event.preventDefault()
        move(drag.from, index)
        setDrag(undefined)
      },
    }

  function classOf(account: SocialAccount, index: number): string {
    const isOff = !account.enabled || isBlank(account)
    return [
      'socials-row',
      isOff && 'off',
      drag?.from === index && 'dragging',
      drag?.over === index && 'drop-target',
    ]
      .filter(Boolean)
      .join(' ')
  }

  if (accounts.length === 0)
    return <p class="socials-none soft">No socials yet. Add one so viewers know where to find you.</p>
  return (
    <ul id="socials-list" ref={list}>
      {accounts.map((account, index) => (
        <li
          key={account.platform}
          class={classOf(account, index)}
          data-platform={account.platform}
          {...dropZone(index)}
        >
          <button
            type="button"
            class="icon-button quiet socials-grip"
            title="Drag to reorder. Arrow keys move it too."
            aria-label={`Move ${nameOf(account)}`}
            draggable
            {...grip(index)}
          >
            <Glyph name="grip" />
          </button>
          <AccountFields account={account} />
          <IconButton
            kind="quiet"
            once
            icon="close"
            label={`Remove ${nameOf(account)}`}
            onClick={() => edit({ accounts: accounts.toSpliced(index, 1) })}
          />
        </li>
      ))}
    </ul>
  )
}
