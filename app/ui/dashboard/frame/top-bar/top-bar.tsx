import { useState } from 'preact/hooks'
import { Button } from '../../../shared/controls/button.tsx'
import { WindowButtons } from '../../../shared/window-buttons.tsx'
import logo from '../../../zintra-logo.svg'
import { Sections } from '../sections.tsx'
import { DeveloperInfo } from './developer-info.tsx'
import { SERVER_STATUS_TEXT, serverStatus } from './server-status.ts'

export function TopBar() {
  const status = serverStatus.value
  const [showsDeveloperInfo, showDeveloperInfo] = useState(false)
  return (
    <header class="top-bar">
      <img src={logo} alt="" width="28" height="28" />
      <strong>Zintra</strong>
      <Button
        kind="quiet"
        title="Open Zintra developer connection info"
        onClick={() => showDeveloperInfo(true)}
      >
        For developers...
      </Button>
      <Sections place="top-bar" />
      <span class={`pill status ${status}`} role="status">
        {SERVER_STATUS_TEXT[status]}
      </span>
      <WindowButtons />
      {showsDeveloperInfo && <DeveloperInfo onClose={() => showDeveloperInfo(false)} />}
    </header>
  )
}
