import { useLayoutEffect } from 'preact/hooks'
import { openPanel } from '../../frame/shown.ts'

/** One editor is open at a time. */
let unsavedName: string | undefined

/** While the item has changes that are not stored, closing the window asks first. */
export function useUnsavedDraft(name: string, isEdited: boolean): void {
  useLayoutEffect(() => {
    if (!isEdited) return
    unsavedName = name
    return () => {
      unsavedName = undefined
    }
  }, [name, isEdited])
}

export function showUnsavedDraft(): string | undefined {
  if (unsavedName) openPanel('creator')
  return unsavedName
}
