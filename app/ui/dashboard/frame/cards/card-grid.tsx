import './cards.css'
import { Fragment } from 'preact'
import { useEffect } from 'preact/hooks'
import type { DashboardModule } from '../module.ts'
import type { PanelId } from '../navigation.ts'
import { refreshSettings } from '../saving/loaded-settings.ts'
import { usePanel } from '../shown.ts'
import { serverStatus } from '../top-bar/server-status.ts'
import type { OverlayCard } from './card.ts'
import { CardView } from './card-view.tsx'

export function cardsOf(modules: readonly DashboardModule[], panel: PanelId): OverlayCard[] {
  return modules
    .flatMap(module => module.cards ?? [])
    .filter(card => (card.panel ?? 'overlays') === panel)
    .sort((a, b) => a.order - b.order)
}

export function CardGrid({ cards }: { cards: readonly OverlayCard[] }) {
  const { shown, visits } = usePanel()
  const isConnected = serverStatus.value === 'running'
  // Pushes tell of every save, but not of those made while the connection was lost, nor of an edited file.
  useEffect(() => {
    if (shown) void refreshSettings()
  }, [shown, visits, isConnected])
  return (
    <div class="overlay-grid">
      {cards.map(card => (
        <Fragment key={card.id}>
          <CardView card={card} />
          {card.Beside && <card.Beside />}
        </Fragment>
      ))}
    </div>
  )
}
