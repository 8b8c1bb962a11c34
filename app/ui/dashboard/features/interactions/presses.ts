import {
  COMPATIBILITY_BACKEND,
  type InteractionExecution,
  type PressFailure,
} from '#contracts/features/interactions.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf, requireOk } from '../../../shared/local-server.ts'
import { addLog } from '../../frame/activity/activity-log.tsx'
import { loadedSettings } from '../../frame/saving/loaded-settings.ts'
import { cannotPress, isArmed } from './output.ts'
import { confirmed, findSaved, form, formError, status } from './state.ts'

const FAILURES: Record<PressFailure, string> = {
  'windows-only': 'Keystroke output is available on Windows.',
  'unsupported-architecture':
    'Game compatibility mode requires 64-bit Zintra. Switch it off to use Standard.',
  'compatibility-unavailable':
    'Game compatibility mode is unavailable in this build. Switch it off to use Standard.',
  'compatibility-rejected':
    'Compatibility mode could not send the key. Keep the target app focused and try again.',
  'compatibility-error': 'Game compatibility mode could not start. Switch to Standard or restart Zintra.',
  'os-rejected': 'Windows blocked the key. Keep the target focused and use the same permission level.',
  'key-release-failed':
    'The key release failed. Release it manually, then restart Zintra before testing again.',
  'key-release-recovered': 'The key send failed, but Zintra released the key safely. Try again.',
  'executor-unavailable': 'The Windows input service could not start. Restart Zintra and try again.',
  'executor-error': 'The Windows input service failed. Restart Zintra and try again.',
  'executor-failed': 'The key could not be sent. Keep the target focused and try again.',
  timeout: 'The key send timed out. Restart Zintra before testing again.',
  'queue-full': 'Too many key actions are waiting. Increase interaction cooldowns and try again.',
  'configuration-changed': 'The interaction changed before this key action ran, so it was cancelled.',
  'unsupported-key': 'That key is not supported.',
  disarmed: 'Key sending was turned off before this action ran.',
}

const backendLabel = ({ backend }: InteractionExecution) =>
  backend === COMPATIBILITY_BACKEND ? 'Compatibility' : 'Standard'

/** Never a toast: presses come all through a stream. */
export function handleExecutionStatus(execution: InteractionExecution): void {
  const { reason, action, name } = execution
  if (reason === 'sent') {
    const text = `Sent ${action.keyLabel} for ${name} via ${backendLabel(execution)}.`
    status.value = { tone: 'success', text }
    addLog(text, 'connect')
  } else {
    status.value = { tone: 'failure', text: FAILURES[reason] }
    addLog(`Could not send ${action.keyLabel} for ${name}: ${reason}.`, 'disconnect')
  }
}

/** What is tested is the interaction as it was saved. */
function refuseTest(): string {
  if (!confirmed.value.enabled) return 'Turn on Simulated Keystrokes first.'
  return findSaved(form.value.id)?.enabled === false ? 'Tick "Interaction enabled" and save first.' : ''
}

function refuseShowcaseTest(): string {
  if (loadedSettings.value?.interactionShowcaseOverlay.enabled === false)
    return 'Turn on Interaction Showcase first.'
  if (findSaved(form.value.id)?.showInShowcase === false)
    return 'Tick "Show in Interaction Showcase" and save first.'
  return refuseTest()
}

export async function testCurrentInteraction(): Promise<void> {
  formError.value = refuseShowcaseTest()
  if (formError.value) return
  try {
    requireOk(await ask('POST /stream-interactions/test/:id', { id: form.value.id }))
    toast('Interaction Showcase test fired', 'success')
  } catch (error) {
    formError.value = reasonOf(error, 'Test failed')
  }
}

function refuseKeyTest(): string {
  if (cannotPress()) return FAILURES['windows-only']
  return isArmed.value ? refuseTest() : 'Turn on Send keys first.'
}

export async function testCurrentKey(): Promise<void> {
  const warning = 'Key sends in 2 seconds. Focus the target app now.'
  formError.value = refuseKeyTest()
  if (formError.value) {
    status.value = { tone: 'failure', text: formError.value }
    return
  }
  status.value = { tone: 'neutral', text: warning }
  toast(warning, 'success')
  try {
    const { execution } = requireOk(
      await ask('POST /stream-interactions/execute-test/:id', { id: form.value.id }, { delayMs: 2000 }),
    )
    if (execution.reason !== 'sent') throw new Error(FAILURES[execution.reason])
    status.value = {
      tone: 'success',
      text: `Sent ${execution.action.keyLabel} via ${backendLabel(execution)}.`,
    }
    toast('Key sent', 'success')
  } catch (error) {
    formError.value = reasonOf(error, 'Key test failed')
    status.value = { tone: 'failure', text: formError.value }
  }
}
