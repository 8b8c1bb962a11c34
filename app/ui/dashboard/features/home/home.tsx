import './home.css'
import { Button } from '../../../shared/controls/button.tsx'
import { ActivityLog, clearLog } from '../../frame/activity/activity-log.tsx'
import { ResetSession } from '../../frame/activity/reset-session.tsx'
import { PanelHead } from '../../frame/panel-head.tsx'
import { Sections } from '../../frame/sections.tsx'
import { ChatCommands } from './chat-commands.tsx'

export function HomePanel() {
  return (
    <>
      <PanelHead title="Dashboard" />
      <div class="home">
        <div class="stack home-side">
          <Sections place="home/side" />
          <ChatCommands />
        </div>
        <section class="card home-activity">
          <header>
            <h2>Live Activity</h2>
            <ResetSession />
            <Button kind="quiet" onClick={clearLog}>
              Clear
            </Button>
          </header>
          <ActivityLog />
        </section>
        <aside class="stack home-rail">
          <Sections place="home/rail" />
        </aside>
      </div>
    </>
  )
}
