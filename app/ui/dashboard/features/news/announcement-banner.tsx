import { useEffect, useState } from 'preact/hooks'
import type { Announcement } from '#contracts/features/news.ts'
import { Button, IconButton } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { desktop } from '../../../shared/desktop-api.ts'
import { openLink } from '../../../shared/open-link.ts'
import { recall, remember } from '../../frame/remembered.ts'
import { useInSight } from './in-sight.ts'

const SEEN = 'zintra:whatsnew-seen'

export function AnnouncementBanner() {
  const inSight = useInSight()
  const [announcement, setAnnouncement] = useState<Announcement>()
  const [isDismissed, setDismissed] = useState(false)
  useEffect(() => {
    if (!inSight || isDismissed) return
    void desktop
      ?.getAnnouncement()
      .then(answer => answer?.failed === false && setAnnouncement(answer.announcement))
  }, [inSight, isDismissed])

  if (!announcement || isDismissed) return null
  const { mode, version, kicker, title, body, changelog, download } = announcement
  if (mode === 'whatsnew' && recall(SEEN) === version) return null

  function dismiss() {
    setDismissed(true)
    if (mode === 'whatsnew') remember(SEEN, version)
  }

  return (
    <section id="update-banner" class="card news-card announcement" aria-live="polite">
      <header>
        <Glyph name="sparkle" />
        <div>
          {kicker && (
            <p id="update-banner-kicker" class="kicker">
              {kicker}
            </p>
          )}
          <h2 id="update-banner-title">{title}</h2>
        </div>
        <IconButton
          id="update-banner-dismiss"
          small
          kind="quiet"
          icon="close"
          label="Dismiss"
          onClick={dismiss}
        />
      </header>
      <p id="update-banner-body" class="soft">
        {body}
      </p>
      {changelog.length > 0 && (
        <ul id="update-banner-changelog">
          {changelog.map((line, index) => (
            <li key={index} class="update-banner-changelog-item">
              {line}
            </li>
          ))}
        </ul>
      )}
      {download && (
        <Button
          id="update-banner-download"
          kind="tinted"
          icon="download"
          onClick={() => openLink(download.url)}
        >
          {download.label}
        </Button>
      )}
    </section>
  )
}
