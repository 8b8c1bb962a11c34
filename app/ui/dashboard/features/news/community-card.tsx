import { useEffect, useState } from 'preact/hooks'
import type { Community } from '#contracts/features/news.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { desktop } from '../../../shared/desktop-api.ts'
import { openLink } from '../../../shared/open-link.ts'
import { useInSight } from './in-sight.ts'

const REFRESH_MS = 60_000

function presenceLine(online: number | null): string {
  if (online === null) return 'Community online'
  return `${online} ${online === 1 ? 'member' : 'members'} online`
}

export function CommunityCard() {
  const [community, setCommunity] = useState<Community | null>()
  // Null says that this build has no site to ask.
  const shouldAsk = useInSight() && community !== null
  useEffect(() => {
    if (!shouldAsk) return
    const refresh = () => desktop?.getCommunity().then(setCommunity)
    void refresh()
    const timer = setInterval(refresh, REFRESH_MS)
    return () => clearInterval(timer)
  }, [shouldAsk])

  if (!community?.invite) return null
  const { online, invite } = community
  return (
    <section class="card news-card">
      <div>
        <p class="kicker">Zintra community</p>
        <h2>Join us on Discord</h2>
      </div>
      <p class="soft">Your home for Zintra support, setup advice, bug reports, and product feedback.</p>
      <footer>
        <span class="presence">{presenceLine(online)}</span>
        <Button kind="tinted" onClick={() => openLink(invite)}>
          Join Discord
          <Glyph name="forward" />
        </Button>
      </footer>
    </section>
  )
}
