import { SOCIAL_GLYPHS } from '#contracts/socials/glyphs.ts'
import { platformOf } from '#contracts/socials/platforms.ts'

const UNKNOWN = { tile: '#6d5bd0', fg: '#ffffff', path: SOCIAL_GLYPHS.star }

export function PlatformTile({ id }: { id: string }) {
  const { tile, fg, path } = platformOf(id) ?? UNKNOWN
  return (
    <svg class="socials-tile" viewBox="0 0 24 24" aria-hidden="true" style={{ background: tile, color: fg }}>
      <path d={path} />
    </svg>
  )
}
