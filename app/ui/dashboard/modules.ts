import { analytics } from './features/analytics/module.ts'
import { battle } from './features/battle/module.ts'
import { boss } from './features/boss/module.ts'
import { choosePath } from './features/choose-path/module.ts'
import { controller } from './features/controller/module.tsx'
import { counters } from './features/counters/module.ts'
import { creator } from './features/creator/module.ts'
import { customCommands } from './features/custom-commands/module.ts'
import { feeds } from './features/feeds/module.ts'
import { followThanks } from './features/follow-thanks/module.ts'
import { giftBrowser } from './features/gift-browser/module.ts'
import { giftHighlights } from './features/gift-highlights/module.ts'
import { goals } from './features/goals/module.ts'
import { home } from './features/home/module.ts'
import { interactions } from './features/interactions/module.ts'
import { leaderboards } from './features/leaderboards/module.ts'
import { news } from './features/news/module.ts'
import { overlays } from './features/overlays/module.tsx'
import { ranks } from './features/ranks/module.ts'
import { socials } from './features/socials/module.ts'
import { soundAlerts } from './features/sound-alerts/module.ts'
import { soundLibrary } from './features/sound-library/module.ts'
import { soundboard } from './features/soundboard/module.ts'
import { spotify } from './features/spotify/module.ts'
import { streamTools } from './features/stream-tools/module.ts'
import { tiktok } from './features/tiktok/module.ts'
import { timer } from './features/timer/module.ts'
import { tts } from './features/tts/module.ts'
import { updates } from './features/updates/module.ts'
import type { DashboardModule } from './frame/module.ts'

/** Every feature of the dashboard, in alphabetical order. A new one adds its line here and nowhere else. */
// biome-ignore format: features add their lines side by side
export const modules: readonly DashboardModule[] = [
  analytics,
  battle,
  boss,
  choosePath,
  controller,
  counters,
  creator,
  customCommands,
  feeds,
  followThanks,
  giftBrowser,
  giftHighlights,
  goals,
  home,
  interactions,
  leaderboards,
  news,
  overlays,
  ranks,
  socials,
  soundAlerts,
  soundboard,
  soundLibrary,
  spotify,
  streamTools,
  tiktok,
  timer,
  tts,
  updates,
]
