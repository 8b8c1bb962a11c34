import type { PageSettings } from '#contracts/features/settings.ts'
import type { OverlayCard } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { GIFT_EVENTS } from '../../frame/simulate/catalog.ts'

/** In a page this wide, a board lies at the same place in every position. Four rows of it are large enough to read. */
function firstRows(alignment: 'left' | 'right') {
  return {
    width: 784,
    height: 540,
    view: { x: alignment === 'right' ? 208 : 16, y: 0, width: 560, height: 354 },
  }
}

function boardCard(board: 'likes' | 'gifters') {
  const lookOf = ({ leaderboardsOverlay: section }: PageSettings) => ({
    ...section,
    ...section.boards?.[board],
  })
  return {
    id: `leaderboard-${board}` as const,
    path: `/leaderboards?board=${board}`,
    preview: { query: '&preview=1', shape: settings => firstRows(lookOf(settings).alignment) },
    toggle: {
      read: settings => lookOf(settings).enabled !== false,
      patch: enabled => ({ leaderboardsOverlay: { boards: { [board]: { board, enabled } } } }),
    },
  } satisfies Partial<OverlayCard>
}

export const leaderboards: DashboardModule = {
  cards: [
    {
      ...boardCard('likes'),
      order: 100,
      name: 'Top 10 Likes',
      description: 'A clean session ranking for the viewers sending the most likes.',
      simulate: { lead: ['likes'], demoPreview: true, placement: 'leaderboard-likes' },
    },
    {
      ...boardCard('gifters'),
      order: 110,
      name: 'Top 10 Gifters',
      description: 'A clean session ranking for the viewers sending the most gift coins.',
      simulate: { lead: GIFT_EVENTS, demoPreview: true, placement: 'leaderboard-gifters' },
    },
  ],
}
