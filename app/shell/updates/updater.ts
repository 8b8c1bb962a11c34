import { isUpdating, statusAt, type UpdateStatus, type UpdateStep } from '#contracts/features/updates.ts'
import type { Clock } from '#core/clock.ts'
import type { UpdateClient } from './update-client.ts'

/** The progress stays on the screen at least this long, and "Finishing update" for the second time after it. */
const UPDATE_DOWNLOAD_VISIBLE_DELAY_MS = 1000
const UPDATE_INSTALL_HANDOFF_DELAY_MS = 4000

export interface UpdaterOptions {
  isPackaged: boolean
  clock: Clock
  /** Called at the first check, not before. */
  loadClient(): Promise<UpdateClient>
  onStatus(status: UpdateStatus): void
  revealDashboard(): void
  /** Saves, calls `startInstaller` and quits. False when the streamer chose to stay. */
  handOver(startInstaller: () => Promise<void>): Promise<boolean>
}

const readVersion = (version: unknown) =>
  (typeof version === 'string' && /^[\w.+-]{1,32}$/.exec(version.trim())?.[0]) || null

const readPercent = (percent: number) =>
  Number.isFinite(percent) ? Math.min(100, Math.max(0, Math.round(percent))) : null

/** The one update status of the application, and the way from a check to the installer. */
export function createUpdater({
  isPackaged,
  clock,
  loadClient,
  onStatus,
  revealDashboard,
  handOver,
}: UpdaterOptions) {
  let status = statusAt('idle')
  let client: UpdateClient | undefined
  let isChecking = false
  let isDownloaded = false

  function enter(step: UpdateStep, changes: Partial<UpdateStatus> = {}): void {
    const { updateVersion, checkedAt } = status
    status = { ...statusAt(step), updateVersion, checkedAt, ...changes }
    onStatus(status)
  }

  /** A check, a result or a failure, which are dated. */
  const record = (step: UpdateStep, changes?: Partial<UpdateStatus>) =>
    enter(step, { checkedAt: new Date(clock.wallNow()).toISOString(), ...changes })

  function fail(step: UpdateStep, logLine: string): void {
    console.warn(`[updates] ${logLine}`)
    record(step)
  }

  function showUpdatePromptWindow(): void {
    if (status.state === 'available' || status.state === 'ready' || isUpdating(status.state))
      revealDashboard()
  }

  async function getClient(): Promise<UpdateClient> {
    client ??= (await loadClient()).on('download-progress', ({ percent }) =>
      enter('downloading', { downloadPercent: readPercent(percent) }),
    )
    return client
  }

  async function check(): Promise<void> {
    isChecking = true
    record('checking')
    try {
      const result = await (await getClient()).checkForUpdates()
      if (!result) throw new Error('The client made no check.')
      isDownloaded = false
      if (result.isUpdateAvailable)
        record('available', { updateVersion: readVersion(result.updateInfo.version) })
      else record('upToDate', { updateVersion: null })
      showUpdatePromptWindow()
    } catch {
      fail('failed', 'Update check failed.')
    } finally {
      isChecking = false
    }
  }

  async function installDownloadedUpdate(): Promise<void> {
    enter('installing', { downloadPercent: 100 })
    try {
      const isLeaving = await handOver(async () => (await getClient()).startInstaller())
      if (!isLeaving) enter('heldBack', { downloadPercent: 100 })
    } catch {
      fail('installFailed', 'Update install handoff failed.')
    }
  }

  async function downloadAndApply(): Promise<void> {
    const visibleUntil = clock.monotonicNow() + UPDATE_DOWNLOAD_VISIBLE_DELAY_MS
    try {
      if (!isDownloaded) {
        enter('downloading')
        showUpdatePromptWindow()
        await (await getClient()).downloadUpdate()
        isDownloaded = true
      }
    } catch {
      return fail('failed', 'Update download failed.')
    }
    record('applying', { downloadPercent: 100 })
    showUpdatePromptWindow()
    const delayMs = Math.max(0, visibleUntil - clock.monotonicNow()) + UPDATE_INSTALL_HANDOFF_DELAY_MS
    clock.setTimeout(installDownloadedUpdate, delayMs)
  }

  /** One thing at a time: a check in the middle of an update would offer it anew and lose the install. */
  const request = (work: () => Promise<void>) => async () => {
    if (!isPackaged) record('notPackaged')
    else if (!isChecking && !isUpdating(status.state)) await work()
    return status
  }

  return {
    getStatus: () => status,
    showUpdatePromptWindow,
    checkForUpdates: request(check),
    downloadAndApplyUpdate: request(downloadAndApply),
  }
}
