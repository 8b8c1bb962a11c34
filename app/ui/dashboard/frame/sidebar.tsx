import './sidebar.css'
import { useEffect, useState } from 'preact/hooks'
import { LEGAL } from '#contracts/legal-copy.ts'
import { isPlaceholder, WEB_SITE_URL } from '#contracts/maker-addresses.ts'
import { Dialog } from '../../shared/controls/dialog.tsx'
import { toast } from '../../shared/controls/toast.ts'
import { Icon } from '../../shared/icon.tsx'
import { openLink } from '../../shared/open-link.ts'
import { Version } from './build-identity.tsx'
import { navItems } from './navigation.ts'
import { recall, remember } from './remembered.ts'
import { opened, openPanel } from './shown.ts'

const EXPANDED = 'zintra.sidebarExpanded'

function openSupport(): void {
  if (isPlaceholder(WEB_SITE_URL)) toast('Zintra has no web site yet.', 'warning')
  else void openLink(`${WEB_SITE_URL}/support`)
}

export function Sidebar() {
  const active = opened.value.panel
  const [expanded, setExpanded] = useState(recall(EXPANDED) === '1')
  const [policy, setPolicy] = useState<'terms' | 'privacy'>()
  useEffect(() => remember(EXPANDED, expanded ? '1' : '0'), [expanded])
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
            class={item.panel === active ? 'nav-item active' : 'nav-item'}
            aria-current={item.panel === active ? 'page' : undefined}
            onClick={() => openPanel(item.panel)}
          >
            <Icon address={item.icon} />
            <span class="nav-label">{item.label}</span>
            {item.badge && <span class="nav-badge">{item.badge}</span>}
          </button>
        ))}
      </div>
      <footer>
        <Version />
        <button type="button" onClick={() => setPolicy('terms')}>
          Terms
        </button>
        <button type="button" onClick={() => setPolicy('privacy')}>
          Privacy
        </button>
        <button type="button" onClick={openSupport}>
          Support
        </button>
      </footer>
      {policy && (
        <Dialog title={LEGAL[policy].title} size="large" onClose={() => setPolicy(undefined)}>
          <div class="policy-text">{LEGAL[policy].body}</div>
        </Dialog>
      )}
    </nav>
  )
}
