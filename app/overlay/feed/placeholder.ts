import type { FeedSettings } from '../../contracts/settings/feed.ts'
import { element } from '../shared/element.ts'
import type { FeedKind } from './feed.ts'

const MAX_ROWS = 8

/** Grey rows in the shape of the feed's own, for placing the source while the stream is quiet. */
export function createPlaceholder<Section extends FeedSettings>(
  feed: HTMLElement,
  kind: FeedKind<Section>,
  getSettings: () => Section,
) {
  const host = element('div', 'zintra-placement feed-list')
  host.id = 'placement-skeleton'

  return {
    mount(): void {
      const settings = getSettings()
      const rows = Array.from({ length: Math.min(MAX_ROWS, settings.maxMessages) }, (_, index) =>
        element(
          'div',
          'feed-row zintra-skel-row',
          ...(kind.showsAvatar(settings) ? [greyShape('zintra-skel-pfp feed-avatar')] : []),
          greyShape('zintra-skel-name'),
          ...kind.drawPlaceholder(settings, index),
        ),
      )
      host.replaceChildren(...rows)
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
