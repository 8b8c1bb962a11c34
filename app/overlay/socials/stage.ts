import type { SocialAccount } from '#contracts/settings/socials-overlay.ts'
import type { SocialsLook } from '#contracts/socials/look.ts'
import { element } from '../shared/element.ts'
import { setMotion } from '../shared/overlay-motion.ts'
import type { Later, SocialsMountState } from '../shared/socials/mount-state.ts'
import { applyStyles, hAlign, mount, vAlign } from '../shared/socials/render.ts'
import { forceLayout } from '../shared/socials/sliced-background.ts'

const EXIT_MS = 650
const LEAST_ROOM_PX = 40
const FLEX = {
  left: 'flex-start',
  top: 'flex-start',
  center: 'center',
  middle: 'center',
  right: 'flex-end',
  bottom: 'flex-end',
}

/** Where the badge stands in the frame, and how large. */
export function createStage(later: Later) {
  const anchor = element('div')
  const box = element('div', 'socials-box', anchor)
  const stage = document.body.appendChild(element('div', 'socials-stage', box))
  let current: { look: SocialsLook; badge: SocialsMountState } | undefined

  function fitToFrame(): void {
    const { offsetWidth: width, offsetHeight: height } = anchor
    if (!current || !width || !height) return
    const { margin, scale } = current.look
    const room = (frame: number) => Math.max(LEAST_ROOM_PX, frame - 2 * margin)
    const factor = Math.min(scale / 100, room(innerWidth) / width, room(innerHeight) / height)
    box.style.width = `${width * factor}px`
    box.style.height = `${height * factor}px`
    anchor.style.transform = `scale(${factor})`
  }

  function measure(): void {
    current?.badge.setup?.()
    fitToFrame()
  }

  function hideNow(): void {
    current = undefined
    anchor.replaceChildren()
  }

  // A source that was loaded out of sight could not be measured until now.
  addEventListener('resize', measure)
  document.fonts.addEventListener('loadingdone', measure)

  return {
    hideNow,

    show(look: SocialsLook, accounts: readonly SocialAccount[], startIndex = 0): void {
      stage.style.justifyContent = FLEX[hAlign(look.position)]
      stage.style.alignItems = FLEX[vAlign(look.position)]
      stage.style.padding = `${look.margin}px`
      setMotion(look.motion)
      applyStyles(anchor, look)
      const badge = mount(anchor, look, accounts, { later, startIndex })
      current = { look, badge }
      measure()
      forceLayout(anchor)
      badge.root.classList.add('shown')
      badge.enter?.()
    },

    rotateTo: (index: number) => current?.badge.go(index),

    /** Answers how long it takes until the badge is gone. */
    hide(): number {
      if (!current) return 0
      const { badge } = current
      const leaving = badge.leave?.() ?? 0
      later(leaving, () => badge.root.classList.remove('shown'))
      later(leaving + EXIT_MS, hideNow)
      return leaving + EXIT_MS
    },
  }
}
