import './updates.css'
import { useLayoutEffect } from 'preact/hooks'
import { isUpdating, statusAt, type UpdateState } from '#contracts/features/updates.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { desktop } from '../../../shared/desktop-api.ts'
import { Version } from '../../frame/build-identity.tsx'
import { checkNow, followUpdates, status } from './status.ts'
import { UpdateShell } from './update-shell.tsx'

const WORDS: Record<UpdateState, string> = {
  idle: 'Updates not checked',
  checking: 'Checking updates',
  available: 'Update available',
  downloading: 'Downloading update',
  ready: 'Finishing update',
  applying: 'Finishing update',
  installing: 'Finishing update',
  'up-to-date': 'Up to date',
  error: 'Update check failed',
}

export function UpdatePill() {
  useLayoutEffect(followUpdates, [])
  if (!desktop) return null
  const { state, message, downloadPercent } = status.value
  const hasPercent = state === 'downloading' && downloadPercent !== null
  // Nothing has failed there, although the state says so.
  const runsFromSource = message === statusAt('notPackaged').message
  return (
    <>
      <div class="pill update-pill" data-state={runsFromSource ? 'idle' : state}>
        <Version />
        <span class="update-word" title={message} aria-live="polite">
          {runsFromSource
            ? 'Runs from source'
            : hasPercent
              ? `Downloading ${downloadPercent}%`
              : WORDS[state]}
        </span>
        <Button
          small
          title="Check for updates"
          disabled={state === 'checking' || isUpdating(state)}
          onClick={checkNow}
        >
          Check updates
        </Button>
      </div>
      <UpdateShell />
    </>
  )
}
