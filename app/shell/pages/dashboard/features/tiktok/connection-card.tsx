import { TikTokUsernameField } from './username.tsx'

export function ConnectionCard() {
  return (
    <section class="card stack">
      <h2>TikTok Connection</h2>
      <p class="notice">
        This build can't connect to TikTok LIVE yet. Test events already reach your overlays.
      </p>
      <TikTokUsernameField />
    </section>
  )
}
