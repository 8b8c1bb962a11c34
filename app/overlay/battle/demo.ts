import { DEMO_AVATAR } from './join-view.ts'
import type { Show } from './show.ts'

const DEMO_USERS = ['turbo_otter', 'mango_drift', 'velvet_moth', 'waffles', 'nimbus', 'Sprocket42'] as const
const [V1, V2, V3] = DEMO_USERS
const CROWD = 34

/** A short battle in a loop, through the same handlers as a real one. */
export function createDemo(show: Show) {
  let timers: Array<ReturnType<typeof setTimeout>> = []
  const line = (text: string, remaining?: number) => () => show.handleBattleLine({ line: text, remaining })

  const steps: Array<[atMs: number, step: () => void]> = [
    [1800, () => show.updateJoinCount(18)],
    [3200, () => show.updateJoinCount(CROWD)],
    [5000, () => show.handleStart({ format: '1v1', players: Array(CROWD).fill(''), playerDetails: [] })],
    [5800, line(`🏟️ Round 1 is about to start, ${V1} vs ${V2} at Champions Field!`)],
    [7200, line(`🚀 ${V1} goes for a ceiling shot!`)],
    [8500, line(`🧱 ${V2} reads it perfectly — what a save!`)],
    [9900, line(`🔄 ${V1} overcommits — ${V2} has acres of space!`)],
    [11300, line(`⚽ GOAL! ${V1} scores! ${V2} is eliminated!`)],
    [12900, line(`✅ ${V1} advances to the next round!`, 2)],
    [14500, line(`🏟️ Grand Final is about to start, ${V1} vs ${V3} at Neo Tokyo!`)],
    [16100, line(`🚨 ${V3} disconnects. ${V1} advances by default.`)],
    [17800, line(`🏆 WINNER: ${V1} — The Arena bows down!`)],
    [25000, runPreviewDemo],
  ]

  function stop(): void {
    for (const timer of timers) clearTimeout(timer)
    show.reset()
  }

  function runPreviewDemo(): void {
    stop()
    if (document.hidden) return
    for (const [index, username] of DEMO_USERS.entries()) {
      const user = { id: username, username, displayName: username, avatarUrl: DEMO_AVATAR, isBot: false }
      show.handleJoin({ username, position: index + 1, user })
    }
    show.updateJoinCount(7)
    timers = steps.map(([atMs, step]) => setTimeout(step, atMs))
  }

  return { runPreviewDemo, stop }
}
