import { useState } from 'preact/hooks'
import type { ExportKind } from '#contracts/features/analytics.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { confirmAction } from '../../../shared/controls/dialog.tsx'
import { Select } from '../../../shared/controls/select.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { desktop } from '../../../shared/desktop-api.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { period, refresh } from './answers.tsx'

const RETENTIONS = [30, 90, 180, 365]

async function saveExport(kind: ExportKind): Promise<void> {
  if (!desktop) throw new Error('Exporting works only inside the Zintra application.')
  const path = await desktop.saveStatsExport(kind, period.value)
  if (path) toast(`Saved to ${path}`, 'success')
}

async function keepFor(retentionDays: number, before: number): Promise<void> {
  const question = {
    title: `Keep stats for ${retentionDays} days?`,
    text: 'Streams that are older than that are deleted now, and for good.',
    action: 'Delete older streams',
    danger: true,
  }
  if (retentionDays < before && !(await confirmAction(question))) return
  await ask('POST /analytics/preferences', { retentionDays })
}

async function deleteHistory(): Promise<void> {
  const text =
    'Every stream and every viewer is removed for good. A stream that is running starts again from zero.'
  if (
    !(await confirmAction({
      title: 'Delete all your stats?',
      text,
      action: 'Delete everything',
      danger: true,
    }))
  )
    return
  await ask('DELETE /analytics/history')
  toast('Your stats were deleted.', 'success')
}

export function Footer({ retentionDays }: { retentionDays: number }) {
  const [busy, setBusy] = useState('')
  const [failure, setFailure] = useState('')

  async function run(name: string, work: () => Promise<void>): Promise<void> {
    setBusy(name)
    setFailure('')
    await work().catch(error => setFailure(reasonOf(error, 'That did not work. Please try again.')))
    setBusy('')
    refresh()
  }

  const action = (name: string, work: () => Promise<void>) => ({
    busy: busy === name,
    onClick: () => run(name, work),
  })
  // The settings file may hold any number of days.
  const choices = [...new Set([...RETENTIONS, retentionDays])].sort((a, b) => a - b)
  return (
    <footer class="card stack">
      <div class="stats-bar">
        <Select<number>
          label="Keep stats for"
          options={choices.map(value => ({ value, label: `${value} days` }))}
          value={retentionDays}
          hint={busy === 'retention' ? 'Changing that…' : undefined}
          onChange={days => run('retention', () => keepFor(days, retentionDays))}
        />
        <div class="row">
          <Button icon="download" {...action('streams', () => saveExport('streams'))}>
            Export streams
          </Button>
          <Button icon="download" {...action('viewers', () => saveExport('supporters'))}>
            Export viewers
          </Button>
          <Button icon="remove" {...action('delete', deleteHistory)}>
            Delete history
          </Button>
        </div>
      </div>
      {failure && (
        <p class="notice" role="alert">
          {failure}
        </p>
      )}
      <p class="hint">
        Stats stay on this computer and hold no chat text. An export covers the chosen period.
      </p>
    </footer>
  )
}
