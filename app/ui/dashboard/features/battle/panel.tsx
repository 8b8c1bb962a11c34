import './battle.css'
import { Button } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, SERVER } from '../../../shared/local-server.ts'
import type { CardState } from '../../frame/cards/card.ts'
import { SetupCard } from '../../frame/cards/setup-card.tsx'
import { PanelHead } from '../../frame/panel-head.tsx'
import { ReplyNotice } from '../tiktok/reply-notice.tsx'
import { phase, pollStatus } from './status.tsx'

/** The commentary knows the first alone, so there is nothing to choose yet. */
const THEMES = ['Rocket League', 'Apex Legends', 'Valorant', 'Call of Duty', 'Arc Raiders']

function Theme({ name, isLocked }: { name: string; isLocked: boolean }) {
  return (
    <li class={isLocked ? 'locked' : 'selected'}>
      <img
        src={`${SERVER}/images/themes/${name.toLowerCase().replaceAll(' ', '-')}.png`}
        alt=""
        loading="lazy"
      />
      <b>{name}</b>
      <span role="img" aria-label={isLocked ? 'Locked' : 'Selected'}>
        <Glyph name={isLocked ? 'lock' : 'check'} />
      </span>
    </li>
  )
}

export function BattlesPanel() {
  return (
    <>
      <PanelHead title="Battles!" />
      <ReplyNotice />
      <section class="card battle-themes">
        <h2>Chat Battles Theme</h2>
        <ul>
          {THEMES.map((name, index) => (
            <Theme key={name} name={name} isLocked={index > 0} />
          ))}
        </ul>
      </section>
    </>
  )
}

export function PlacementButton({ settings }: CardState) {
  async function showPlacement(): Promise<void> {
    if (!settings.battleOverlay.enabled) return toast('Turn on Chat Battles first.', 'warning')
    await pollStatus()
    if (phase.value !== 'idle')
      return toast('A battle is on. You see on your stream where it sits.', 'warning')
    await ask('POST /battle/placement-test').then(
      () => toast('Chat Battle placement skeleton shown on the live OBS URL', 'success'),
      () => toast('Chat Battle placement test failed', 'error'),
    )
  }
  return (
    <Button id="cb-placement-test-btn" icon="eye" onClick={showPlacement}>
      Test Placement
    </Button>
  )
}

export function BattleSetup() {
  return (
    <SetupCard
      name="Chat Battle"
      commands={{
        '!chat start': 'Start a Chat Battle',
        '!join': 'Join the active battle',
        '!chat stop': 'End the battle',
      }}
      hints={[
        'Make sure to set resolution in TikTok Studio or OBS to 1920x1080.',
        "Press the 'Test Placement' Button to see the overlay.",
        'Overlay is 1080x640, so it works best in a vertical canvas taking on 1/3 of the screen.',
      ]}
    />
  )
}
