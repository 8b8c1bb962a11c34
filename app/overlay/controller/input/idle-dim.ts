import type { ControllerOverlayConfig } from '#contracts/controller/config.ts'

/** Answers what is called for every input: it wakes the pad, and starts the wait for the dimming anew. */
export function createIdleDim(root: HTMLElement): (idleFade: ControllerOverlayConfig['idleFade']) => void {
  let idleTimer: ReturnType<typeof setTimeout> | undefined
  return idleFade => {
    root.classList.toggle('idle', false)
    clearTimeout(idleTimer)
    if (idleFade !== 'off') idleTimer = setTimeout(() => root.classList.add('idle'), Number(idleFade) * 1000)
  }
}
