import './tiktok.css'
import { Icon } from '../../../shared/icon.tsx'
import phoneLive from './icons/phone-live.svg'
import { LoginButtons } from './login-buttons.tsx'
import { ReplyNotice } from './reply-notice.tsx'
import { ForeignRoomNotice, StatusBlock } from './status-block.tsx'
import { TikTokUsernameField } from './username.tsx'

export function ConnectionCard() {
  return (
    <section class="card stack tiktok">
      <h2 class="row">
        <Icon address={phoneLive} />
        TikTok Connection Status
      </h2>
      <StatusBlock />
      <ForeignRoomNotice />
      <ReplyNotice isBesideLogin />
      <LoginButtons />
      <TikTokUsernameField />
    </section>
  )
}
