export const COUNTDOWN_MS = 30_000

export const PATH_ASSETS = '/choose-your-path/assets'
/** Ships with the application, so that there is something to show before a pack is installed. */
export const DOORS_PREVIEW = '/img/choose-your-path-preview.webp'
export const NO_BACKEND =
  'There is no server yet to download the Vivorovar Pack from. "npm run path-pack" in Zintra\'s folder makes a small sample.'

export type PathSide = 'left' | 'right'
export type PathPhase = 'idle' | 'countdown' | 'winner' | 'reveal' | 'exhausted'

export function isRoundActive(phase: PathPhase | undefined): boolean {
  return phase === 'countdown' || phase === 'winner' || phase === 'reveal'
}

/** A file of the pack, at its address on the local server. */
export interface PathMedia {
  id: string
  url: string
}

export interface PathRound {
  phase: PathPhase
  roundId: string | null
  startedAt: number | null
  /** The end of the vote. */
  deadline: number | null
  revealStartedAt: number | null
  door: PathMedia | null
  level: PathMedia | null
  winner: PathSide | null
  leftVotes: number
  rightVotes: number
  message: string
}

export interface PackStatus {
  state: 'missing' | 'starting' | 'downloading' | 'ready' | 'error'
  /** In percent; 100 only when ready. */
  progress: number
  downloadedBytes: number
  totalBytes: number
  message: string
  /** These three only when ready. */
  version?: number
  doorCount?: number
  levelCount?: number
}

export interface ChoosePathState extends PathRound {
  enabled: boolean
  pack: { state: PackStatus['state']; version: number | null; doorCount: number; levelCount: number }
  usedLevels: number
  remainingLevels: number
}

export interface ChoosePathAudio {
  action: 'play' | 'stop'
  roundId: string | null
  url: string | null
  /** In percent. */
  volume: number
}

export interface RoundChanged {
  status: 'ok'
  state: ChoosePathState
}

export type StartResult =
  RoundChanged | { status: 'ignored'; reason: 'active' | 'disabled' | 'pack-missing' | 'exhausted' }

export interface ChoosePathApi {
  'GET /choose-your-path/state': () => ChoosePathState
  'GET /choose-your-path/pack/status': () => PackStatus & { hasBackend: boolean }
  'POST /choose-your-path/pack/download': () => PackStatus
  /** What is ignored comes with status 409. */
  'POST /choose-your-path/start': () => StartResult
  'POST /choose-your-path/stop': () => RoundChanged
  'POST /choose-your-path/complete': (body: { roundId: string }) => RoundChanged | { status: 'ignored' }
}

export interface ChoosePathEvents {
  'choose-path-state': (state: ChoosePathState) => void
  /** For the dashboard, which plays all of the game's sounds. */
  'choose-path-audio': (audio: ChoosePathAudio) => void
}
