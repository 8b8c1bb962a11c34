/** A press that comes sooner after a question is no answer to it. */
export const UNREAD_MS = 500

let unread: Animation | undefined

/**
 * Nobody can have read a question that has just come up: whatever is pressed until then was meant for what lay there
 * before. Counts from when it is seen, and answers the function that ends it. Escape, which only refuses, works.
 */
export function takeNoPressYet(question: Element): () => void {
  const animation = question.animate({ pointerEvents: ['none', 'none'] }, UNREAD_MS)
  unread = animation
  // On a busy machine, the frame that first shows it bears a time long past. The next one's is right.
  function startAnew(): void {
    if (animation.playState !== 'running') return
    animation.cancel()
    animation.play()
  }
  // Fails only when the question has gone before anybody saw it.
  animation.ready.then(startAnew, () => {})
  return () => animation.cancel()
}

/** Enter, or Space on a button. */
export const isPress = ({ key, target }: KeyboardEvent): boolean =>
  key === 'Enter' || (key === ' ' && target instanceof HTMLButtonElement)

/** A click into a field answers nothing. */
const isAnswer = (event: Event) =>
  event instanceof KeyboardEvent ? isPress(event) : !(event.target instanceof HTMLInputElement)

function refuse(event: Event): void {
  if (unread?.playState !== 'running' || !isAnswer(event)) return
  event.preventDefault()
  // A key that was refused is neither the first of two presses, nor may it answer by being held.
  if (event instanceof KeyboardEvent) event.stopImmediatePropagation()
  else event.stopPropagation()
}

for (const type of ['mousedown', 'keydown']) addEventListener(type, refuse, true)
