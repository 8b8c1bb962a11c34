import type { io as connectSocket } from 'socket.io-client'
import { clampDuration, type PlacementOverlayId } from '#contracts/features/placement.ts'
import { ask } from './ask.ts'
import type { OverlaySocket } from './socket-connect.ts'

/**
 * Shows where an overlay will sit while nothing happens on stream: the page supplies a grey copy of its layout,
 * this decides when it is up.
 */
export interface PlacementOptions {
  overlayId?: PlacementOverlayId
  /** Previews play their own demo. */
  isPreview?: boolean
  isIdle?: () => boolean
  mount?: () => void
  unmount?: () => void
  socket?: OverlaySocket
}

export interface PlacementHandle {
  /** Takes the copy down at once: live content has arrived. */
  dismiss(): void
}

declare const io: typeof connectSocket | undefined

export function initPlacement(options: PlacementOptions): PlacementHandle {
  const { overlayId, isPreview, isIdle, mount, unmount } = options
  if (!overlayId || isPreview === true) return { dismiss() {} }
  let shown = false
  let expiry: ReturnType<typeof setTimeout> | undefined

  const hide = () => {
    clearTimeout(expiry)
    if (!shown) return
    shown = false
    attempt(unmount)
  }
  const show = (durationMs: unknown) => {
    hide()
    if (isIdle?.() === false || !attempt(mount)) return
    shown = true
    expiry = setTimeout(hide, clampDuration(durationMs))
  }

  const socket = options.socket ?? (typeof io === 'undefined' ? undefined : (io() as OverlaySocket))
  socket?.on?.('overlay-placement-test', test => {
    if (test?.overlayId === overlayId) show(test.durationMs)
  })
  ask('GET /overlays/placement-status', { overlayId })
    .then(({ active, remainingMs }) => {
      if (active === true && remainingMs > 0) show(remainingMs)
    })
    .catch(() => {
      // Only the overlay host answers: there is no window to resume.
    })
  return { dismiss: hide }
}

/** Whether it went through. What a page draws must not take its connection down. */
function attempt(action?: () => void): boolean {
  try {
    action?.()
    return true
  } catch (error) {
    console.error(error)
    return false
  }
}

const ZintraPlacement = { init: initPlacement }
Object.assign(window, { ZintraPlacement })
