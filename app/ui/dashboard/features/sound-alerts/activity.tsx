import { useState } from 'preact/hooks'
import { Button } from '../../../shared/controls/button.tsx'
import { Segmented } from '../../../shared/controls/segmented.tsx'
import { kindInfo } from './kinds.ts'
import type { Reason, SoundAlertLogEntry } from './playing/activity-log.ts'
import { MAX_PENDING_SOUNDS } from './playing/queue.ts'
import { player } from './rules.ts'

const ACTIVITY_LIMIT = 50

const REASONS: Record<Reason, string> = {
  cooldown_viewer: 'Cooldown for this viewer',
  cooldown_global: 'Cooldown for everyone',
  combo_cap: 'Combo limit reached',
  queue_full: 'Queue full',
  unavailable: 'Sound unavailable',
  no_match: 'No alert matched',
}

const FILTERS = { all: 'All', skipped: "Didn't play", played: 'Played' }

export function QueueBar() {
  const { playing, pending } = player.queueState.value
  return (
    <footer>
      <p id="sa-queue-status" class="soft" role="status" data-playing={playing || undefined}>
        {playing ? 'Playing' : 'Idle'} · {pending} / {MAX_PENDING_SOUNDS} waiting
      </p>
      <Button small icon="stop" disabled={!playing} onClick={player.clearQueue}>
        Clear Queue
      </Button>
    </footer>
  )
}

function ActivityRow({ ts, kind, who, label, sound, decision, reason, count }: SoundAlertLogEntry) {
  const played = count > 1 ? `Played ×${count}` : 'Played'
  const detail = [who, label || kindInfo(kind).label, sound].filter(Boolean).join(' · ')
  return (
    <div class="activity-row" data-decision={decision}>
      <b>{reason ? REASONS[reason] : played}</b>
      <time class="hint">{new Date(ts).toTimeString().slice(0, 8)}</time>
      <p class="soft" title={detail}>
        {detail}
      </p>
    </div>
  )
}

export function Activity() {
  const [filter, setFilter] = useState<keyof typeof FILTERS>('all')
  const entries = player.activity.value
    .filter(({ decision }) => filter === 'all' || (decision === 'played') === (filter === 'played'))
    .slice(-ACTIVITY_LIMIT)
    .reverse()
  return (
    <section class="card alert-activity" aria-label="Sound alert activity">
      <header>
        <h2>Activity</h2>
        <Button small kind="quiet" onClick={player.clearLog}>
          Clear
        </Button>
      </header>
      <Segmented<typeof filter>
        hideLabel
        label="Show"
        options={FILTERS}
        value={filter}
        onChange={setFilter}
      />
      <div id="sa-activity-list" role="log">
        {entries.map(entry => (
          <ActivityRow key={entry.id} {...entry} />
        ))}
        {entries.length === 0 && (
          <p class="hint">
            {filter === 'all'
              ? 'Nothing yet. Alerts show up here as they play or get skipped.'
              : 'Nothing to show for this filter.'}
          </p>
        )}
      </div>
    </section>
  )
}
