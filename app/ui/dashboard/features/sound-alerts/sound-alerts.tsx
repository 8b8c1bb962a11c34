import './sound-alerts.css'
import { useMemo, useState } from 'preact/hooks'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { Activity, QueueBar } from './activity.tsx'
import { RuleDialog } from './dialog/rule-dialog.tsx'
import { LEGACY_LABELS, legacyImportable } from './legacy-import.ts'
import { RuleRow } from './rule-row.tsx'
import { alertsError, hasRoom, importLegacy, rules, saved } from './rules.ts'

function ImportBanner() {
  const [isBusy, setBusy] = useState(false)
  const labels = saved.value ? legacyImportable(saved.value).map(key => LEGACY_LABELS[key]) : []
  if (labels.length === 0) return null
  function bringOver() {
    setBusy(true)
    void importLegacy().finally(() => setBusy(false))
  }
  return (
    <div id="sa-import">
      <p>
        Your Event Sounds ({labels.join(', ')}) still play the old way. Bring them over to edit them here.
        Afterwards a specific gift replaces a coin-range sound for that same gift.
      </p>
      <Button busy={isBusy} onClick={bringOver}>
        Bring them over
      </Button>
    </div>
  )
}

/** A slider that is dragged draws its own row again, not 200. */
const SteadyRow: typeof RuleRow = props => useMemo(() => <RuleRow {...props} />, [props.rule])

function RuleList({ onEdit }: { onEdit(rule: SoundAlertRule): void }) {
  if (!saved.value) return <EmptyState state="loading" title="Loading alerts…" />
  if (rules.value.length === 0) {
    const text = 'Add one to play a sound when something happens on your live.'
    return <EmptyState state="empty" icon="bolt" title="No alerts yet." text={text} />
  }
  return (
    <ul id="sa-list" aria-label="Alerts">
      {rules.value.map(rule => (
        <SteadyRow key={rule.id} rule={rule} onEdit={onEdit} />
      ))}
    </ul>
  )
}

export function SoundAlertsPanel() {
  const [dialog, setDialog] = useState<{ edited?: SoundAlertRule }>()
  return (
    <div class="sound-alerts">
      <section class="card alert-rules" aria-label="Sound alert rules">
        <header>
          <h2>Sound Alerts</h2>
          <Button
            id="sa-add"
            kind="primary"
            icon="add"
            disabled={!saved.value}
            onClick={() => hasRoom() && setDialog({})}
          >
            Add Alert
          </Button>
        </header>
        <ImportBanner />
        {alertsError.value && (
          <p id="sa-error" class="notice" role="alert">
            {alertsError.value}
          </p>
        )}
        <RuleList onEdit={edited => setDialog({ edited })} />
        <QueueBar />
      </section>
      <Activity />
      {dialog && <RuleDialog edited={dialog.edited} onClose={() => setDialog(undefined)} />}
    </div>
  )
}
