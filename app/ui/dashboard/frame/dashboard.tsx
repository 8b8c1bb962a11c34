import { useCallback, useContext, useErrorBoundary, useMemo } from 'preact/hooks'
import { EmptyState } from '../../shared/controls/empty-state.tsx'
import { ShowPlace } from '../../shared/unsaved-draft.ts'
import { CardGrid, cardsOf } from './cards/card-grid.tsx'
import type { DashboardModule } from './module.ts'
import { type NavItem, navItems } from './navigation.ts'
import { PanelHead } from './panel-head.tsx'
import { Modules, Sections } from './sections.tsx'
import { opened, openPanel, PanelState } from './shown.ts'
import { Sidebar } from './sidebar.tsx'
import { TopBar } from './top-bar/top-bar.tsx'

function ownerOf(modules: readonly DashboardModule[], { panel }: NavItem) {
  const [owner, rival] = modules.flatMap(module => module.panels?.[panel] ?? [])
  if (rival) throw new Error(`Two modules draw the panel "${panel}". One of them should bring a section.`)
  return owner
}

/** A feature that can't be drawn takes nothing but its own panel along: sounds and speech play from this page. */
function PanelContent({ item }: { item: NavItem }) {
  const modules = useContext(Modules)
  const [error, drawAgain] = useErrorBoundary(error =>
    console.error(`${item.label} could not be drawn:`, error),
  )
  if (error)
    return <EmptyState state="failed" title={`${item.label} could not be shown`} onRetry={drawAgain} />
  const Owner = ownerOf(modules, item)
  const cards = cardsOf(modules, item.panel)
  return (
    <>
      {Owner ? <Owner /> : <PanelHead title={item.label} />}
      {cards.length > 0 && <CardGrid cards={cards} />}
      <Sections place={item.panel} />
    </>
  )
}

/** Every panel stays on the page, so that nothing typed into one is lost by a look at another. */
function Panel({ item }: { item: NavItem }) {
  const shown = opened.value.panel === item.panel
  const visits = opened.value.visits[item.panel] ?? 0
  // A change of panel draws again only what asks `usePanel`, and only in the two panels concerned.
  const state = useMemo(() => ({ shown, visits }), [shown, visits])
  const show = useCallback(() => openPanel(item.panel), [item])
  const content = useMemo(() => <PanelContent item={item} />, [item])
  return (
    <section id={`panel-${item.panel}`} class="panel" hidden={!shown}>
      <PanelState.Provider value={state}>
        <ShowPlace.Provider value={show}>{content}</ShowPlace.Provider>
      </PanelState.Provider>
    </section>
  )
}

export function Dashboard({ modules }: { modules: readonly DashboardModule[] }) {
  return (
    <Modules.Provider value={modules}>
      <TopBar />
      <div class="workspace">
        <Sidebar />
        <main>
          {navItems.map(item => (
            <Panel key={item.panel} item={item} />
          ))}
        </main>
      </div>
    </Modules.Provider>
  )
}
