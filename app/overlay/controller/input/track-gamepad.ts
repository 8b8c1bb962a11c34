const POLL_FRAME_INTERVAL_MS = 1000 / 30

interface Listeners {
  /** Another pad is tracked now, or none. */
  onChange(pad: Gamepad | undefined): void
  /** At most 30 times a second. */
  onRead(pad: Gamepad): void
}

/**
 * Follows the newest pad, and when that goes, the first one that is left. Without a pad it asks for no frames.
 * Answers the scan that finds a pad which was there before the page.
 */
export function trackGamepad({ onChange, onRead }: Listeners): () => void {
  let trackedIndex: number | undefined
  /** There is one loop because there is one request: it is called off before another is made. */
  let frameRequest = 0
  let lastPollFrameTime = 0

  const connectedPads = () => navigator.getGamepads().filter((pad): pad is Gamepad => Boolean(pad?.connected))

  function track(pad: Gamepad | undefined): void {
    trackedIndex = pad?.index
    cancelAnimationFrame(frameRequest)
    if (pad) frameRequest = requestAnimationFrame(poll)
    onChange(pad)
  }

  function poll(now: number): void {
    const pads = connectedPads()
    const pad = pads.find(({ index }) => index === trackedIndex)
    if (!pad) {
      track(pads[0])
      return
    }
    frameRequest = requestAnimationFrame(poll)
    if (now - lastPollFrameTime < POLL_FRAME_INTERVAL_MS) return
    // Whole intervals keep the reads evenly spaced; after a stall only one is made up for.
    lastPollFrameTime = Math.max(now - POLL_FRAME_INTERVAL_MS, lastPollFrameTime + POLL_FRAME_INTERVAL_MS)
    onRead(pad)
  }

  addEventListener('gamepadconnected', ({ gamepad }) => track(gamepad))
  addEventListener('gamepaddisconnected', ({ gamepad }) => {
    if (gamepad.index === trackedIndex) track(connectedPads().find(({ index }) => index !== gamepad.index))
  })

  return () => {
    // Also a pad that connected while the settings were being read: the page had no use for it then.
    const pads = connectedPads()
    const pad = pads.find(({ index }) => index === trackedIndex) ?? pads[0]
    if (pad) track(pad)
  }
}
