import { releaseAudio } from '../../sound-library/preview.ts'

export const MAX_PENDING_SOUNDS = 25
/** To begin, and to go on after each wait for data. A clip that plays may be of any length. */
const AUDIO_WAIT_TIMEOUT_MS = 15_000

/** `live` and `level` are asked whenever they matter, so that an edit reaches what waits and what plays. */
export interface SoundQueueJob {
  soundId: string
  live(): boolean
  /** 0 to 1. */
  level(): number
  /**
   * Its file is missing, is no sound or has stalled, or it stopped being `live` while it waited. Never called before
   * `enqueue` has answered.
   */
  failed?(): void
}

export interface SoundQueueState {
  playing: boolean
  pending: number
}

interface SoundQueueOptions {
  createAudio(soundId: string): HTMLAudioElement
  onQueueChange(state: SoundQueueState): void
}

interface Clip {
  job: SoundQueueJob
  audio: HTMLAudioElement
  stallTimer?: ReturnType<typeof setTimeout>
}

/** Alert sounds play one at a time, in the order in which they came. */
export function createSoundQueue({ createAudio, onQueueChange }: SoundQueueOptions) {
  let waiting: SoundQueueJob[] = []
  let current: Clip | undefined

  /** Only the clip that plays can be finished, which makes every late event of an earlier one harmless. */
  function finish(clip: Clip): void {
    if (clip !== current) return
    current = undefined
    clearTimeout(clip.stallTimer)
    releaseAudio(clip.audio)
    advance()
  }

  function start(job: SoundQueueJob): void {
    const audio = createAudio(job.soundId)
    const clip: Clip = { job, audio }
    current = clip

    function giveUp(): void {
      if (clip === current) job.failed?.()
      finish(clip)
    }
    function awaitData(): void {
      clip.stallTimer ??= setTimeout(giveUp, AUDIO_WAIT_TIMEOUT_MS)
    }

    audio.volume = job.level()
    audio.onended = () => finish(clip)
    audio.onerror = giveUp
    audio.onwaiting = awaitData
    audio.onplaying = () => {
      clearTimeout(clip.stallTimer)
      clip.stallTimer = undefined
    }
    awaitData()
    audio.play().catch(giveUp)
  }

  function advance(): void {
    const cancelled = waiting.filter(job => !job.live())
    waiting = waiting.filter(job => !cancelled.includes(job))
    for (const job of cancelled) job.failed?.()
    const next = current ? undefined : waiting.shift()
    if (next) start(next)
    onQueueChange({ playing: current !== undefined, pending: waiting.length })
  }

  const hasRoom = () => waiting.length < MAX_PENDING_SOUNDS

  return {
    hasRoom,

    enqueue(job: SoundQueueJob): 'queued' | 'queue_full' | 'unavailable' {
      if (!job.live()) return 'unavailable'
      if (!hasRoom()) return 'queue_full'
      waiting.push(job)
      advance()
      return 'queued'
    },

    /** After new settings: what may no longer play stops, and what plays takes its new volume. */
    recheck(): void {
      if (current && !current.job.live()) finish(current)
      if (current) current.audio.volume = current.job.level()
      advance()
    },

    clearQueue(): void {
      waiting = []
      if (current) finish(current)
    },
  }
}

export type SoundQueue = ReturnType<typeof createSoundQueue>
