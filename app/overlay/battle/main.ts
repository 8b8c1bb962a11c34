import { readBattleRules } from '#contracts/settings/battle.ts'
import { battleOverlayDefaults, normalizeBattleOverlayConfig } from '#contracts/settings/battle-overlay.ts'
import { ask } from '../shared/ask.ts'
import { isCustomize, isPreview } from '../shared/page-mode.ts'
import { type OverlayOptions, startOverlay } from '../shared/start-overlay.ts'
import { createDemo } from './demo.ts'
import { createShow } from './show.ts'

document.title = 'Zintra - Chat Battle Overlay'
const show = createShow()

const readStatus = () => Promise.all([ask('GET /battle-status'), ask('GET /battle/placement-status')])

type Mode = Partial<
  OverlayOptions<'battleOverlay', 'battle', Awaited<ReturnType<typeof readStatus>>, 'battle-line'>
>

const live: Mode = {
  onOffline: show.reset,
  state: {
    read: readStatus,
    pushedAs: 'battle-line',
    draw([battle, placement]) {
      if (battle.active || battle.champion) return show.catchUp(battle)
      // The battle ended while we were cut off, or went with the application.
      if (show.phase() === 'joining' || show.phase() === 'live') show.reset()
      if (placement.active) show.showPlacementSkeleton({ durationMs: placement.remainingMs })
    },
  },
  events: {
    'battle-cancel': show.reset,
    'battle-end': show.handleEnd,
    'battle-join': show.handleJoin,
    'battle-line': show.handleBattleLine,
    'battle-placement-test': show.showPlacementSkeleton,
    'battle-start': show.handleStart,
  },
}

function preview(): Mode {
  const demo = createDemo(show)
  const playByItself = isCustomize ? demo.runPreviewDemo : demo.stop
  document.addEventListener('visibilitychange', playByItself)
  return { messages: { 'demo-start': demo.runPreviewDemo, 'demo-stop': demo.stop }, onReady: playByItself }
}

startOverlay({
  ...(isPreview ? preview() : live),
  section: 'battleOverlay',
  defaults: battleOverlayDefaults,
  others: ['battle'],
  apply(section, { battle }) {
    show.applyConfig(normalizeBattleOverlayConfig(section), readBattleRules(battle))
  },
})
