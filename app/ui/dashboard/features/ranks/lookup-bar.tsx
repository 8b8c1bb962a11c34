import { useEffect, useRef, useState } from 'preact/hooks'
import type { RankLookupStatus } from '#contracts/features/ranks.ts'
import { MAX_RANK_TEXT_LENGTH } from '#contracts/ranks/player.ts'
import { choice, textOf } from '#contracts/readers.ts'
import { RANK_PLATFORMS, type RankLookup } from '#contracts/settings/streamer-card.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { desktop } from '../../../shared/desktop-api.ts'
import { ask } from '../../../shared/local-server.ts'
import type { CardState } from '../../frame/cards/card.ts'
import { PLATFORMS } from './platforms.ts'

interface Line {
  text: string
  tone?: 'good' | 'bad'
}

function lineOf(status?: RankLookupStatus): Line | undefined {
  const { state, message, username, rank, mmr } = status ?? {}
  if (state === 'looking') return { text: message ?? '' }
  if (state === 'error') return { text: message || 'Rank lookup failed.', tone: 'bad' }
  if (state !== 'done') return undefined
  const rating = mmr === undefined ? '' : ` (${mmr} MMR)`
  return { text: `${username}: ${rank}${rating}. Refreshes every 5 minutes.`, tone: 'good' }
}

export function LookupBar({ settings, preview }: CardState) {
  const saved = settings.streamerCard?.lookup
  /** Laid over what is saved, so that a reload of the settings leaves half-typed text alone. */
  const [edited, setEdited] = useState<Partial<RankLookup>>({})
  const [line, setLine] = useState<Line>()
  const [isLooking, setIsLooking] = useState(false)
  const form = useRef<HTMLFormElement>(null)
  const platform = edited.platform ?? choice(saved?.platform, RANK_PLATFORMS, 'epic')
  const typed = edited.username ?? textOf(saved?.username)

  useEffect(() => {
    desktop?.getRankLookupStatus().then(
      status => setLine(pushed => pushed ?? lineOf(status)),
      () => {},
    )
    return desktop?.onRankLookupStatus(status => {
      setLine(last => lineOf(status) ?? last)
      if (status.state === 'done') preview.reload()
    })
  }, [])

  async function lookUp(event: Event): Promise<void> {
    event.preventDefault()
    if (!desktop || isLooking) return
    const lookup = { platform, username: typed.trim() }
    if (!lookup.username) return setLine({ text: 'Enter the exact in-game username first.', tone: 'bad' })
    setIsLooking(true)
    try {
      await ask('POST /settings', { streamerCard: { lookup } })
      await desktop.runRankLookup(lookup)
    } catch {
      setLine({ text: 'Could not save the lookup. Try again.', tone: 'bad' })
    }
    setIsLooking(false)
  }

  function select(platform: RankLookup['platform']): void {
    setEdited({ ...edited, platform })
    form.current?.querySelector('input')?.focus()
  }

  return (
    <form class="rank-controls" ref={form} onSubmit={lookUp}>
      <fieldset class="platforms" aria-label="Platform">
        {RANK_PLATFORMS.map(id => (
          <Button
            key={id}
            small
            title={PLATFORMS[id].title}
            pressed={id === platform}
            onClick={() => select(id)}
          >
            <svg viewBox="0 0 24 24" aria-hidden="true">
              <path d={PLATFORMS[id].icon} />
            </svg>
            {PLATFORMS[id].short}
          </Button>
        ))}
      </fieldset>
      <TextField
        label="In-game username"
        hideLabel
        placeholder={PLATFORMS[platform].placeholder}
        maxLength={MAX_RANK_TEXT_LENGTH}
        value={typed}
        onChange={username => setEdited({ ...edited, username })}
      >
        <Button submit busy={isLooking}>
          {isLooking ? 'Looking up...' : 'Look up'}
        </Button>
      </TextField>
      <p class="hint" role="status" data-tone={line?.tone} hidden={!line?.text}>
        {line?.text}
      </p>
    </form>
  )
}
