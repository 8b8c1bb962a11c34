import { useState } from 'preact/hooks'
import { useStore } from '../../../shared/store.ts'
import { WindowButtons } from '../../../shared/window-buttons.tsx'
import logo from '../../../zintra-logo.svg'
import { DeveloperInfo } from './developer-info.tsx'
import { SERVER_STATUS_TEXT, serverStatus } from './server-status.ts'

export function TopBar() {
  const status = useStore(serverStatus)
  const [showsDeveloperInfo, showDeveloperInfo] = useState(false)
  return (
    <header class="top-bar">
      <img src={logo} alt="" width="28" height="28" />
      <strong>Zintra</strong>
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
