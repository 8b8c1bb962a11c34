export interface PlayOptions {
  fps?: number
  loop?: boolean
  /** One period after the last frame of a clip that doesn't loop; never for a clip that was replaced or stopped. */
  onComplete?: () => void
}

export interface SpritePlayer<Frame> {
  play(frames: readonly Frame[], options?: PlayOptions): void
  /** The frame in view stays. */
  stop(): void
}

export function createSpritePlayer<Frame>(show: (frame: Frame) => void): SpritePlayer<Frame> {
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)

  function play(frames: readonly Frame[], { fps = 12, loop = true, onComplete }: PlayOptions = {}): void {
    stop()
    if (frames.length === 0) return
    show(frames[0]!)
    if (frames.length === 1) {
      if (!loop) onComplete?.()
      return
    }
    let index = 0
    timer = setInterval(() => {
      index = (index + 1) % frames.length
      if (index > 0 || loop) return show(frames[index]!)
      stop()
      onComplete?.()
    }, 1000 / fps)
  }

  return { play, stop }
}
