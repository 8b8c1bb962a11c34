import './home.css'
import { ActivityLog, clearLog } from '../../frame/activity/activity-log.tsx'
import { ResetSession } from '../../frame/activity/reset-session.tsx'
import { PanelHead } from '../../frame/panel-head.tsx'
import { TikTokUsernameField } from '../tiktok/username.tsx'

export function HomePanel({ visits }: { visits: number }) {
  return (
    <>
      <PanelHead title="Dashboard" />
      <div class="home">
        <section class="card home-tiktok">
          <h2>TikTok Connection</h2>
          <p class="notice">
            This build can't connect to TikTok LIVE yet. Test events already reach your overlays.
          </p>
          <TikTokUsernameField />
        </section>
        <section class="card home-activity">
          <header>
            <h2>Live Activity</h2>
            <ResetSession />
            <button type="button" class="button quiet" onClick={clearLog}>
              Clear
            </button>
          </header>
          <ActivityLog visits={visits} />
        </section>
      </div>
    </>
  )
}
