import type { RankGame } from '../settings/follow-reveal.ts'
import type { RankLookup, RankMode } from '../settings/streamer-card.ts'

export interface Rank {
  name: string
  /** A path on the local server. */
  icon: string
  color: string
  weight: number
}

export interface FollowRankReveal {
  username: string
  rank: string
  rankIcon: string
  rankColor: string
  timestamp: number
}

export interface ModeRank {
  rank: string
  /** Empty where a rank has none. */
  division: string
  mmr: number
  /** The highest rating that we have read, which need not be the highest there ever was. */
  peak: number
}

export interface RankCard {
  lookup: RankLookup
  /** As the site spells it. */
  username: string
  updatedAt: number
  modes: Partial<Record<RankMode, ModeRank>>
}

export type LookupFailure = 'invalid' | 'not-found' | 'rate-limited' | 'blocked' | 'unreadable' | 'network'

export interface RankLookupStatus {
  state: 'idle' | 'looking' | 'done' | 'error' | 'canceled'
  message?: string
  lookup?: RankLookup
  reason?: LookupFailure
  /** Until then the site is left alone. */
  retryAt?: number
  /** The site's HTTP status, where that was the failure. */
  apiStatus?: number
  username?: string
  /** Of the mode that the card shows. Without a rating in that mode there is no `mmr`. */
  rank?: string
  mmr?: number
  at?: number
}

export interface RanksApi {
  'GET /follow-rank/ranks': () => { game: RankGame; ranks: Rank[] }
  'POST /follow-rank/test': () => { rank: string; game: RankGame } & (
    | { status: 'ok' }
    | { status: 'ignored'; reason: 'disabled' }
  )
  'GET /streamer-card': () => { card: RankCard | null }
  'POST /streamer-card': (card: RankCard) => { status: 'ok' }
}

export interface RanksEvents {
  'follow-rank-reveal': (reveal: FollowRankReveal) => void
  'streamer-card-update': (card: RankCard) => void
}
