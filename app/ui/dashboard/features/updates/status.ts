import { signal } from '@preact/signals'
import { statusAt, type UpdateStatus } from '#contracts/features/updates.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { desktop } from '../../../shared/desktop-api.ts'

export const status = signal(statusAt('idle'))
const putOff = signal<readonly string[]>([])

const shellKey = ({ state, updateVersion }: UpdateStatus) => `${state}:${updateVersion ?? 'current'}`

export const isPutOff = () => putOff.value.includes(shellKey(status.value))

function show(next: UpdateStatus | undefined): void {
  if (!next) return
  // The dialog promised a relaunch; it must not just vanish.
  if (status.value.state === 'installing' && next.state === 'error') toast(next.message, 'error')
  status.value = next
}

const showFailure = () => show(statusAt('failed'))

export function followUpdates(): (() => void) | undefined {
  const unsubscribe = desktop?.onUpdateStatus(show)
  void desktop?.updateRendererReady().then(show)
  return unsubscribe
}

export function checkNow(): void {
  show(statusAt('checking'))
  putOff.value = []
  desktop?.checkForUpdates().then(show, showFailure)
}

export function updateLater(): void {
  putOff.value = [...putOff.value, shellKey(status.value)]
}

export function updateNow(): void {
  show(statusAt('downloading'))
  const download = () => desktop?.downloadAndApplyUpdate().then(show, showFailure)
  // After the next paint, so that the click shows at once.
  requestAnimationFrame(() => setTimeout(download))
}
