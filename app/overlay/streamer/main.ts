import './card.css'
import './skins.css'
import type { RankCard } from '#contracts/features/ranks.ts'
import { isSamePlayer } from '#contracts/ranks/player.ts'
import { STREAMER_CARD_MODES, streamerCardDefaults } from '#contracts/settings/streamer-card.ts'
import { ask } from '../shared/ask.ts'
import { isPreview } from '../shared/page-mode.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import { drawCard, type ShownCard } from './draw-card.ts'

const SAMPLE_RANK = { rank: 'Champion II', division: 'Division III', mmr: 1248, peak: 1312 }
const SAMPLE: ShownCard = {
  username: 'YourName',
  modes: Object.fromEntries(STREAMER_CARD_MODES.map(mode => [mode, SAMPLE_RANK])),
}

let look = streamerCardDefaults
let card: RankCard | null = null

function draw(): void {
  // From the moment that another player is saved, the last one's rank would be a lie.
  const own = card && isSamePlayer(card.lookup, look.lookup) ? card : undefined
  if (isPreview) drawCard(own ?? SAMPLE, look)
  else drawCard(look.enabled === false ? undefined : own, look)
}

function takeCard(next: RankCard | null): void {
  card = next
  draw()
}

startOverlay({
  section: 'streamerCard',
  defaults: streamerCardDefaults,
  apply(section) {
    look = section
    draw()
  },
  state: {
    read: () => ask('GET /streamer-card'),
    draw: answer => takeCard(answer.card),
    pushedAs: 'streamer-card-update',
  },
  events: { 'streamer-card-update': takeCard },
})
