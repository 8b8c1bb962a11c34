import { Refusal } from '#contracts/api.ts'
import { textOf } from '#contracts/readers.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask } from '../../../shared/local-server.ts'
import { poll } from './state.ts'

const COMMANDS = {
  start: 'Choose Your Path started',
  stop: 'Choose Your Path stopped',
  'pack/download': 'Vivorovar Pack download started',
}

export async function sendCommand(command: keyof typeof COMMANDS): Promise<void> {
  try {
    await ask(`POST /choose-your-path/${command}`)
    toast(COMMANDS[command], 'success')
    await poll()
  } catch (error) {
    if (error instanceof Refusal) {
      toast(error.message || textOf(error.fields.reason) || 'Choose Your Path command was ignored', 'warning')
    } else toast('Choose Your Path could not reach Zintra.', 'error')
  }
}

export async function testPlacement(isOn: boolean): Promise<void> {
  if (!isOn) return toast('Turn on Choose Your Path first.', 'warning')
  try {
    await ask('POST /overlays/placement-test', { overlayId: 'choose-your-path' })
    toast('Choose Your Path placement shown', 'success')
  } catch {
    toast('Choose Your Path placement failed', 'error')
  }
}
