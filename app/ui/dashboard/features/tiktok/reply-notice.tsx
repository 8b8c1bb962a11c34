import { Button } from '../../../shared/controls/button.tsx'
import { openPanel } from '../../frame/shown.ts'
import { login, setup } from './status.ts'

/** Reading a stream takes no sign-in, writing into its chat does. And it can fail while all else is well. */
export function ReplyNotice({ isBesideLogin = false }) {
  const { connected, state, repliesFail } = login.value
  if (connected ? !repliesFail : state === 'unknown') return null
  // Without a key the status beside it asks for the sign-in anyway.
  if (isBesideLogin && !connected && !setup.value.hasOwnKey) return null
  return (
    <div class="notice row" role="status">
      <p>
        {connected
          ? 'TikTok took none of the latest replies. Are comments on in your stream? Zintra keeps trying.'
          : 'Replies are only sent while you are signed in to TikTok.'}
      </p>
      {!connected && !isBesideLogin && (
        <Button small onClick={() => openPanel('settings')}>
          Sign in
        </Button>
      )}
    </div>
  )
}
