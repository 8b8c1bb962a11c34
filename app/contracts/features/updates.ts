export type UpdateState =
  | 'idle'
  | 'checking'
  | 'available'
  | 'up-to-date'
  | 'downloading'
  | 'ready'
  | 'applying'
  | 'installing'
  | 'error'

export interface UpdateStatus {
  state: UpdateState
  message: string
  updateVersion: string | null
  downloadPercent: number | null
  canDownload: boolean
  /** The install was held back because the dashboard had not saved. */
  canRestart: boolean
  checkedAt: string | null
}

/** Each step of an update, with its state and its sentence. */
const UPDATE_STEPS = {
  idle: { state: 'idle', message: 'Updates not checked.' },
  checking: { state: 'checking', message: 'Checking for updates...' },
  available: { state: 'available', message: 'Update available.' },
  upToDate: { state: 'up-to-date', message: 'Zintra is up to date.' },
  downloading: { state: 'downloading', message: 'Downloading the latest version.' },
  downloaded: { state: 'ready', message: 'Update downloaded.' },
  heldBack: { state: 'ready', message: 'Save your settings, then retry the update.' },
  applying: { state: 'applying', message: 'Finishing update. Zintra will relaunch automatically.' },
  installing: { state: 'installing', message: 'Closing Zintra and installing the update.' },
  failed: { state: 'error', message: 'Update check failed. Try again later.' },
  notPackaged: { state: 'error', message: 'Update checks run in packaged builds.' },
  installFailed: { state: 'error', message: 'Update install failed. Please download the latest installer.' },
} as const satisfies Record<string, Pick<UpdateStatus, 'state' | 'message'>>

export type UpdateStep = keyof typeof UPDATE_STEPS

export const statusAt = (step: UpdateStep): UpdateStatus => ({
  ...UPDATE_STEPS[step],
  updateVersion: null,
  downloadPercent: null,
  canDownload: step === 'available',
  canRestart: step === 'heldBack',
  checkedAt: null,
})

/** From the request for the download until the installer has taken over. */
export const isUpdating = (state: UpdateState) => ['downloading', 'applying', 'installing'].includes(state)
