import { computed, signal } from '@preact/signals'
import { createContext } from 'preact'
import { useContext, useLayoutEffect } from 'preact/hooks'
import { toast } from './controls/toast.ts'

const UNDO_MS = 10_000

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** What stands in a form until its Save button stores it. */
export function createForm<Value extends object>(blank: Value) {
  const value = signal(blank)
  const stored = signal(blank)
  const isEdited = computed(() => !isSame(value.value, stored.value))
  return {
    /** A component that reads it is drawn again when it changes. */
    get value() {
      return value.value
    },
    get isEdited() {
      return isEdited.value
    },
    edit(change: Partial<Value>) {
      value.value = { ...value.value, ...change }
    },
    /** Drops what was edited. */
    fill(next: Value) {
      stored.value = next
      value.value = next
    },
    /** After a save or a load. What is being edited stays. */
    takeStored(next: Value) {
      if (!isEdited.value) value.value = next
      stored.value = next
    },
    /** Answers what brings the edit back, for as long as it is known. */
    keepEdit() {
      const kept = [value.value, stored.value] as const
      return () => {
        ;[value.value, stored.value] = kept
      }
    },
  }
}

/** `open` puts something else into the form. The edit that gives way to it can be had back for a while. */
export function openOver(
  form: Pick<ReturnType<typeof createForm>, 'isEdited' | 'keepEdit'>,
  nameOf: () => string,
  open: () => void,
): void {
  const [wasEdited, name, bringBack] = [form.isEdited, nameOf(), form.keepEdit()]
  open()
  if (!wasEdited) return
  toast(`Your changes to "${name}" were not saved.`, 'warning', UNDO_MS, {
    label: 'Bring them back',
    onClick: () => openOver(form, nameOf, bringBack),
  })
}

interface UnsavedDraft {
  name: string
  show(): void
}

const unsavedDrafts = new Set<UnsavedDraft>()

/** Brings the place into sight in which a form stands. */
export const ShowPlace = createContext(() => {})

/** While a form has what only its Save button stores, closing the window leads to it and asks first. */
export function useUnsavedDraft(name: string, isEdited: boolean): void {
  const show = useContext(ShowPlace)
  useLayoutEffect(() => {
    if (!isEdited) return
    const draft = { name, show }
    unsavedDrafts.add(draft)
    return () => void unsavedDrafts.delete(draft)
  }, [name, isEdited, show])
}

/** Answers its name, if there is one. */
export function showUnsavedDraft(): string | undefined {
  const [draft] = unsavedDrafts
  draft?.show()
  return draft?.name
}
