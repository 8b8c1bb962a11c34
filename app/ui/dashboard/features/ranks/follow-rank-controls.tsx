import { followRankSystems } from '#contracts/ranks/ladders.ts'
import { FOLLOW_REVEAL_GAMES, type RankGame } from '#contracts/settings/follow-reveal.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Slider } from '../../../shared/controls/slider.tsx'
import { ask, SERVER } from '../../../shared/local-server.ts'
import { bindSettings } from '../../frame/saving/bind-settings.ts'
import { type Stored, useStored } from '../../frame/saving/use-stored.ts'

export const followRevealSettings = bindSettings('followReveal', {
  // The rest of the section is saved by the switch, the picker and the window.
  persist: ({ soundVolume }) => ask('POST /settings', { followReveal: { soundVolume } }),
  failure: 'Volume save failed',
})

const RANK_GAME: Stored<RankGame> = {
  read: settings => settings.followReveal.rankGame,
  patch: rankGame => ({ followReveal: { rankGame } }),
  saved: () => 'Rank system saved',
  failed: 'Could not save rank system',
}

export function FollowRankControls() {
  const picker = useStored(RANK_GAME)
  return (
    <div class="rank-controls">
      <fieldset class="systems" aria-label="Rank system">
        {FOLLOW_REVEAL_GAMES.map(game => {
          const { label, subtitle, icon } = followRankSystems[game]
          return (
            <Button
              key={game}
              title={label}
              pressed={game === picker.value}
              disabled={picker.disabled}
              onClick={() => picker.onChange(game)}
            >
              <img
                src={SERVER + icon}
                alt=""
                loading="lazy"
                onError={event => event.currentTarget.style.setProperty('visibility', 'hidden')}
              />
              <span>
                {label}
                <span class="hint">{subtitle}</span>
              </span>
            </Button>
          )
        })}
      </fieldset>
      <Slider
        label="Volume"
        min={0}
        max={100}
        unit="%"
        value={Math.round(followRevealSettings.value.soundVolume * 100)}
        onChange={percent => followRevealSettings.edit({ soundVolume: percent / 100 })}
        disabled={!followRevealSettings.isKnown}
      />
    </div>
  )
}
