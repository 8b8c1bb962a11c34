type Motion = 'bump-up' | 'bump-down' | 'pulse' | 'turn'

/** Plays the motion from its start, even over one that still runs. */
export function play(node: HTMLElement, motion: Motion): void {
  delete node.dataset.play
  node.getBoundingClientRect()
  node.dataset.play = motion
  // Left in place, it would play again whenever the stage is switched back on.
  node.onanimationend = () => delete node.dataset.play
}

/** A transition runs only on what has been drawn once. */
export function afterFirstPaint(change: () => void): void {
  requestAnimationFrame(() => requestAnimationFrame(change))
}
