import type { FeedSettings } from '#contracts/settings/feed.ts'
import { element } from '../element.ts'

const MAX_ROWS = 8

/** Grey rows in the shape of the feed's own, for placing the source while the stream is quiet. */
export function createPlaceholder<Section extends FeedSettings>(
  feed: HTMLElement,
  kind: {
    showsAvatar(settings: Section): boolean
    drawPlaceholder(settings: Section, index: number): Node[]
  },
  getSettings: () => Section,
) {
  const host = element('div', 'zintra-placement feed-list')
  host.id = 'placement-skeleton'

  function drawRow(_: unknown, index: number): HTMLElement {
    const settings = getSettings()
    const row = element('div', 'feed-row zintra-skel-row')
    if (kind.showsAvatar(settings)) row.append(greyShape('zintra-skel-pfp feed-avatar'))
    row.append(greyShape('zintra-skel-name'), ...kind.drawPlaceholder(settings, index))
    return row
  }

  return {
    mount(): void {
      const rows = Math.min(MAX_ROWS, getSettings().maxMessages)
      host.replaceChildren(...Array.from({ length: rows }, drawRow))
      feed.append(host)
    },
    unmount: () => host.remove(),
  }
}

export function greyShape(className: string, width?: string): HTMLElement {
  const shape = element('span', `zintra-skel ${className}`)
  if (width) shape.style.width = width
  return shape
}
