import { ActivityLog, clearLog } from '../activity-log.tsx'
import { ResetSession } from '../reset-session.tsx'
import { TikTokUsernameField } from '../tiktok-username.tsx'

export function HomePanel() {
  return (
    <>
      <h1>Dashboard</h1>
      <div class="home">
        <section class="card home-tiktok">
          <h2>TikTok Connection</h2>
          <p class="notice">
            This build can't connect to TikTok LIVE yet. Test events already reach your overlays.
          </p>
          <TikTokUsernameField />
        </section>
        <section class="card home-activity">
          <header class="card-head">
            <h2>Live Activity</h2>
            <ResetSession />
            <button type="button" class="button quiet" onClick={clearLog}>
              Clear
            </button>
          </header>
          <ActivityLog />
        </section>
      </div>
    </>
  )
}
