import { useState } from 'preact/hooks'
import { type NavItem, navItems } from '../navigation.ts'
import { NotBuilt } from './not-built.tsx'
import { Sidebar } from './sidebar.tsx'
import { TopBar } from './top-bar/top-bar.tsx'

export function Dashboard({ onOpenPanel }: { onOpenPanel(item: NavItem): void }) {
  const [active, setActive] = useState(navItems[0]!.panel)
  const [visits, setVisits] = useState<Record<string, number>>({})

  function open(item: NavItem) {
    setActive(item.panel)
    setVisits({ ...visits, [item.panel]: (visits[item.panel] ?? 0) + 1 })
    onOpenPanel(item)
  }

  return (
    <>
      <TopBar />
      <div class="workspace">
        <Sidebar active={active} onOpen={open} />
        <main>
          {/* Every panel stays on the page, so that nothing typed into one is lost by a look at another. */}
          {navItems.map(item => (
            <section key={item.panel} id={`panel-${item.panel}`} class="panel" hidden={item.panel !== active}>
              {'Panel' in item ? (
                <item.Panel visits={visits[item.panel] ?? 0} />
              ) : (
                <NotBuilt title={item.label} icon={item.icon}>
                  {item.missing}
                </NotBuilt>
              )}
            </section>
          ))}
        </main>
      </div>
    </>
  )
}
