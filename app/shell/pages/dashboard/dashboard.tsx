import { useEffect, useState } from 'preact/hooks'
import { desktop } from '../shared/desktop-api.ts'
import { useStore } from '../shared/store.ts'
import { WindowButtons } from '../shared/window-buttons.tsx'
import logo from '../zintra-logo.svg'
import { DeveloperInfo } from './developer-info.tsx'
import { type NavItem, navItems } from './navigation.ts'
import { NotBuilt } from './panels/not-built.tsx'
import { SERVER_STATUS_TEXT, serverStatus } from './server-status.ts'

const SIDEBAR_EXPANDED = 'zintra.sidebarExpanded'

const LINKS = { Terms: '/terms', Privacy: '/privacy', Support: '/support' }
const WEB_SITE = 'https://zintra.app'

function TopBar() {
  const status = useStore(serverStatus)
  const [showsDeveloperInfo, showDeveloperInfo] = useState(false)
  return (
    <header class="top-bar">
      <img src={logo} alt="" width="28" height="28" />
      <strong>Zintra</strong>
      <span class="spacer" />
      <button
        type="button"
        class="button quiet"
        title="Open Zintra developer connection info"
        onClick={() => showDeveloperInfo(true)}
      >
        For developers...
      </button>
      <span class={`pill status ${status}`} role="status">
        {SERVER_STATUS_TEXT[status]}
      </span>
      <WindowButtons />
      {showsDeveloperInfo && <DeveloperInfo onClose={() => showDeveloperInfo(false)} />}
    </header>
  )
}

function Sidebar({ active, onOpen }: { active: string; onOpen(item: NavItem): void }) {
  const [expanded, setExpanded] = useState(localStorage.getItem(SIDEBAR_EXPANDED) === '1')
  const [version, setVersion] = useState('')
  useEffect(() => {
    desktop?.getAppVersion().then(setVersion, () => {})
  }, [])
  useEffect(() => localStorage.setItem(SIDEBAR_EXPANDED, expanded ? '1' : '0'), [expanded])
  const toggleLabel = expanded ? 'Collapse navigation' : 'Expand navigation'
  return (
    <nav class={expanded ? 'sidebar expanded' : 'sidebar'}>
      <button
        type="button"
        class="sidebar-toggle"
        aria-expanded={expanded}
        aria-label={toggleLabel}
        title={toggleLabel}
        onClick={() => setExpanded(!expanded)}
      >
        <svg viewBox="0 0 24 24" aria-hidden="true">
          <path d="m10 7 5 5-5 5" />
        </svg>
      </button>
      <div class="nav-items">
        {navItems.map(item => (
          <button
            type="button"
            key={item.panel}
            data-panel={item.panel}
            data-missing={'missing' in item || undefined}
            class={item.panel === active ? 'nav-item active' : 'nav-item'}
            aria-current={item.panel === active ? 'page' : undefined}
            title={item.label}
            onClick={() => onOpen(item)}
          >
            <i class="nav-icon" style={{ maskImage: `url("${item.icon}")` }} />
            <span class="nav-label">{item.label}</span>
            {item.badge && <span class="nav-badge">{item.badge}</span>}
          </button>
        ))}
      </div>
      <footer>
        {version && <span>{version} Beta</span>}
        {Object.entries(LINKS).map(([label, path]) => (
          <button type="button" key={label} onClick={() => desktop?.openExternal(WEB_SITE + path)}>
            {label}
          </button>
        ))}
      </footer>
    </nav>
  )
}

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
                <NotBuilt title={item.label}>{item.missing}</NotBuilt>
              )}
            </section>
          ))}
        </main>
      </div>
    </>
  )
}
