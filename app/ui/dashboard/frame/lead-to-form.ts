/** For a list whose row or "Add" has filled the form beside it: whoever pressed that goes on there. */
export function leadToForm(target: string): void {
  // Until it is drawn, the form may still be the one before.
  requestAnimationFrame(() => {
    // On a busy machine that takes a while, and somebody may be typing in another field by now.
    if (document.activeElement?.matches('input, textarea, select')) return
    document.querySelector<HTMLElement>(target)?.focus()
  })
}
