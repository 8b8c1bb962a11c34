import { computed, signal } from '@preact/signals'
import type { ChoosePathState, PackStatus } from '#contracts/features/choose-path.ts'
import { ask } from '../../../shared/local-server.ts'

const BUSY_POLL_MS = 900
const IDLE_POLL_MS = 10_000

/** Changes with every vote. The card reads only what is derived from it. */
const round = signal<ChoosePathState | undefined>(undefined)
export const phase = computed(() => round.value?.phase)
export const roundMessage = computed(() => round.value?.message)

export const pack = signal<PackStatus>({
  state: 'missing',
  progress: 0,
  downloadedBytes: 0,
  totalBytes: 0,
  message: '',
})
export const hasBackend = signal(true)
export const isDownloading = computed(() => ['starting', 'downloading'].includes(pack.value.state))

let nextPoll: ReturnType<typeof setTimeout> | undefined
let isInSight = false

export function takeState(state: ChoosePathState): void {
  round.value = state
  // A push names the pack's state, but not its progress or what went wrong.
  if (state.pack.state !== pack.value.state) void poll()
}

/** Nothing is pushed about a download, so the card keeps asking. */
export async function poll(): Promise<void> {
  const before = round.value
  try {
    const [status, state] = await Promise.all([
      ask('GET /choose-your-path/pack/status'),
      ask('GET /choose-your-path/state'),
    ])
    pack.value = status
    hasBackend.value = status.hasBackend
    // A push that has overtaken the answer is the newer one.
    if (round.value === before) round.value = state
  } catch (error) {
    console.warn('The Choose Your Path card keeps what it shows:', error)
  }
  clearTimeout(nextPoll)
  if (isDownloading.value) nextPoll = setTimeout(poll, BUSY_POLL_MS)
  else if (isInSight) nextPoll = setTimeout(poll, IDLE_POLL_MS)
}

/** Out of sight, only a download is followed. */
export function setInSight(shown: boolean): void {
  isInSight = shown
  if (shown) void poll()
}
