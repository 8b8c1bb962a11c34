import type { ComponentChildren } from 'preact'
import { useCallback, useContext, useState } from 'preact/hooks'
import { Button } from '../../../shared/controls/button.tsx'
import { Icon } from '../../../shared/icon.tsx'
import { ShowPlace } from '../../../shared/unsaved-draft.ts'
import { type Badge, shownUsername } from './badge.ts'
import chat from './icons/chat.svg'
import phoneLive from './icons/phone-live.svg'
import screen from './icons/screen.svg'
import { LoginButtons } from './login-buttons.tsx'
import { SigningKeyField } from './signing-key.tsx'
import { badge, username } from './status.ts'
import { ForeignRoomNotice, StatusBlock } from './status-block.tsx'
import { TikTokUsernameField } from './username.tsx'

interface RowProps {
  name: string
  icon: string
  tone: Badge['tone']
  status: string
  children: ComponentChildren
}

function PlatformRow({ name, icon, tone, status, children }: RowProps) {
  return (
    <div class="platform">
      <span class="platform-icon">
        <Icon address={icon} />
      </span>
      <h3>{name}</h3>
      <p data-tone={tone}>
        <i class="dot" />
        {status}
      </p>
      {children}
    </div>
  )
}

export function PlatformsCard() {
  // Once it was open it stays on the page: a key may be half typed.
  const [isOpen, setOpen] = useState<boolean>()
  const showPanel = useContext(ShowPlace)
  const show = useCallback(() => {
    showPanel()
    setOpen(true)
  }, [showPanel])
  const { tone, label } = badge.value
  const status = tone === 'good' ? shownUsername(username.value) || 'TikTok connected' : label
  return (
    <section class="card stack tiktok">
      <h2>Platform Connections</h2>
      <div>
        <PlatformRow name="TikTok" icon={phoneLive} tone={tone} status={status}>
          <Button icon="down" expanded={isOpen === true} onClick={() => setOpen(!isOpen)}>
            Configure
          </Button>
        </PlatformRow>
        <ForeignRoomNotice />
        {isOpen !== undefined && (
          <div class="credentials" hidden={!isOpen}>
            <div class="stack">
              <StatusBlock />
              <LoginButtons />
            </div>
            <div class="stack">
              <ShowPlace.Provider value={show}>
                <TikTokUsernameField />
                <SigningKeyField />
              </ShowPlace.Provider>
            </div>
          </div>
        )}
        <PlatformRow name="Twitch" icon={chat} tone="warn" status="Local config only">
          <Button disabled>No dashboard setup</Button>
        </PlatformRow>
        <PlatformRow name="YouTube" icon={screen} tone="bad" status="Not available">
          <Button disabled>Not available</Button>
        </PlatformRow>
      </div>
    </section>
  )
}
