import { FRAME_SIZE, type Frame } from '../art/frames.ts'

/** A browser source has a density of 1, where a frame costs half as much to paint. */
const DENSITY = devicePixelRatio > 1 ? 2 : 1

/** Makes a canvas show frames. Its `data-frame` names the one in view, such as `golem/idle/000`. */
export function createSurface(canvas: HTMLCanvasElement): (frame: Frame) => void {
  canvas.width = FRAME_SIZE * DENSITY
  canvas.height = FRAME_SIZE * DENSITY
  const context = canvas.getContext('2d')!
  context.lineCap = 'round'
  context.lineJoin = 'round'
  context.scale(DENSITY, DENSITY)
  let waiting: Frame | undefined

  function paint(): void {
    context.clearRect(0, 0, FRAME_SIZE, FRAME_SIZE)
    context.save()
    waiting?.draw(context)
    context.restore()
    waiting = undefined
  }

  // A storm of hits restarts a clip many times between two pictures of the screen: only the last is painted.
  return frame => {
    if (canvas.dataset.frame === frame.name) return
    canvas.dataset.frame = frame.name
    if (!waiting) requestAnimationFrame(paint)
    waiting = frame
  }
}
