import { useLayoutEffect, useRef } from 'preact/hooks'
import { socialsOverlayDefaults } from '#contracts/settings/socials-overlay.ts'
import type { SocialsLook } from '#contracts/socials/look.ts'
import { DEMO_ACCOUNTS } from '#contracts/socials/platforms.ts'
import { applyStyles, mount } from '#overlay/shared/socials/render.ts'

/** Of a tile that is 100 wide. */
export const THUMBNAIL_HEIGHT = 44

function paintThumb(anchor: HTMLElement, look: SocialsLook): () => void {
  applyStyles(anchor, look)
  const accounts = look.layout === 'dock' ? DEMO_ACCOUNTS : DEMO_ACCOUNTS.slice(0, 1)
  const badge = mount(anchor, look, accounts, { expanded: true })
  badge.root.classList.add('shown')

  function measure(): void {
    badge.setup?.()
    const scale = Math.min(84 / anchor.offsetWidth, (THUMBNAIL_HEIGHT * 0.62) / anchor.offsetHeight)
    anchor.style.transform = `translate(-50%, -50%) scale(${scale})`
  }
  measure()
  document.fonts.addEventListener('loadingdone', measure)
  return () => document.fonts.removeEventListener('loadingdone', measure)
}

/** The real badge, standing still in a tile of a `PresetField`. */
export function Thumbnail({ look }: { look: SocialsLook }) {
  const anchor = useRef<HTMLDivElement>(null)
  const { transition, position, scale, margin, motion } = socialsOverlayDefaults
  // What a still picture can't show is no reason to paint it again.
  const still = { ...look, transition, position, scale, margin, motion }
  useLayoutEffect(() => paintThumb(anchor.current!, still), [JSON.stringify(still)])
  return (
    <foreignObject width="100" height={THUMBNAIL_HEIGHT}>
      <div class="socials-thumbnail">
        <div ref={anchor} />
      </div>
    </foreignObject>
  )
}
