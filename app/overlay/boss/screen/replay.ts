/** One animation that starts over at every call, so that a burst of calls piles nothing up. */
export function replayable(node: Element, keyframes: Keyframe[], duration: number) {
  const animation = new Animation(new KeyframeEffect(node, keyframes, duration))
  return {
    play(fromMs = 0): void {
      animation.play()
      animation.currentTime = fromMs
    },
    cancel: () => animation.cancel(),
  }
}
