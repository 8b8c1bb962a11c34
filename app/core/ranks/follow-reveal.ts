import type { Rank } from '#contracts/features/ranks.ts'
import { pickRank, ranksOf } from '#contracts/ranks/ladders.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import type { Broadcast } from '#contracts/socket-events.ts'

const MINUTE_MS = 60_000

interface FollowRevealDeps {
  readSettings(): Pick<Settings, 'followReveal'>
  broadcast: Broadcast
  wallNow?(): number
  monotonicNow?(): number
  random?(): number
}

export type FollowReveal = ReturnType<typeof createFollowReveal>

/** Follow = Rank: a new follower is shown with a rank drawn by lot. */
export function createFollowReveal(deps: FollowRevealDeps) {
  const { readSettings, broadcast, wallNow = Date.now, random = Math.random } = deps
  const { monotonicNow = () => performance.now() } = deps
  /** Oldest first. */
  const revealedAt = new Map<string, number>()
  const readConfig = () => readSettings().followReveal

  function reveal(username: string, { name, icon, color }: Rank): void {
    broadcast('follow-rank-reveal', {
      username,
      rank: name,
      rankIcon: icon,
      rankColor: color,
      timestamp: wallNow(),
    })
  }

  function forgetUpTo(time: number): void {
    for (const [key, at] of revealedAt) {
      if (at > time) return
      revealedAt.delete(key)
    }
  }

  return {
    /** The cooldown is for viewers who follow, unfollow and follow again to draw a better rank. */
    triggerFollowReveal(key: string, username: string): void {
      const { enabled, rankGame, cooldownMinutes } = readConfig()
      if (!enabled) return
      forgetUpTo(monotonicNow() - cooldownMinutes * MINUTE_MS)
      if (revealedAt.has(key)) {
        console.log('[RANKS] No reveal: this follower had one a short while ago')
        return
      }
      revealedAt.set(key, monotonicNow())
      reveal(username, pickRank(rankGame, random()))
    },

    test() {
      const { enabled, rankGame: game } = readConfig()
      const rank = pickRank(game, random())
      if (!enabled) return { status: 'ignored', reason: 'disabled', rank: rank.name, game } as const
      reveal('TestViewer', rank)
      return { status: 'ok', rank: rank.name, game } as const
    },

    getLadder() {
      const game = readConfig().rankGame
      return { game, ranks: ranksOf(game) }
    },
  }
}
