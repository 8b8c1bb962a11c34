import { useEffect } from 'preact/hooks'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { cannotPress, capabilities, isArmed, loadInputCapabilities, saveOutputArmed } from './output.ts'
import { saveSwitch, wanted } from './saving.ts'
import { confirmed, isLoaded, pending, status } from './state.ts'

const COMPATIBILITY_HELP = {
  available: 'Alternate input path for apps that ignore Standard.',
  checking: 'Checking availability…',
  'windows-only': 'Available on Windows.',
  'unsupported-architecture': 'Requires 64-bit Zintra.',
  'compatibility-unavailable': 'Unavailable in this build. Standard still works.',
}

const SEND_KEYS_HELP =
  'Allows saved interactions to send keys to whichever app is focused. If a game runs as administrator, run Zintra as administrator too or Windows will silently ignore the keys.'

function saveCompatibility(gameCompatibilityMode: boolean): void {
  const message = gameCompatibilityMode ? 'Game compatibility mode on' : 'Standard input mode on'
  void saveSwitch({ gameCompatibilityMode }, message)
}

export function OutputBar() {
  useEffect(() => void loadInputCapabilities(), [])
  const machine = capabilities.value
  const isCompatible = wanted.value.gameCompatibilityMode ?? confirmed.value.gameCompatibilityMode
  const isBusy = pending.value > 0 || !isLoaded.value
  const mode = isCompatible ? 'Compatibility' : 'Standard'
  return (
    <div class="keys-output" data-armed={isArmed.value}>
      <div title={SEND_KEYS_HELP}>
        <Switch
          label="Send keys"
          hint={isArmed.value ? `On · ${mode}` : 'Off · previews only'}
          value={isArmed.value}
          disabled={!isArmed.value && (isBusy || cannotPress())}
          onChange={saveOutputArmed}
        />
      </div>
      <div title="Uses an alternate Windows input path for apps that ignore Standard mode.">
        <Switch
          label="Game compatibility mode"
          hint={COMPATIBILITY_HELP[machine?.gameCompatibilityReason ?? 'checking']}
          value={isCompatible}
          disabled={isBusy || (!isCompatible && !machine?.gameCompatibilityAvailable)}
          onChange={saveCompatibility}
        />
      </div>
      <p class="keys-status" role="status" data-tone={status.value?.tone} hidden={!status.value}>
        {status.value?.text}
      </p>
    </div>
  )
}
