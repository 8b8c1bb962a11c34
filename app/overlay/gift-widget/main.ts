import type { EngagementState } from '#contracts/engagement.ts'
import { giftTrackerOverlayDefaults } from '#contracts/settings/gift-tracker-overlay.ts'
import { applyBodyConfig } from '../shared/creator-mvp.ts'
import { followSession } from '../shared/follow-session.ts'
import { createCounter, createGiftRow, mountPanel } from '../shared/gift-panel/panel.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import { selectedGiftFrom, targetOf } from '../shared/tracked-gift.ts'

/** The gift tracker as a panel. No card hands it out: it is for scenes that have `/gift-widget.html` in them. */

const counter = createCounter('Gift Tracker')
const giftRow = createGiftRow()
const panel = mountPanel(counter.head, giftRow.node, counter.bar)

let config = giftTrackerOverlayDefaults
let state: EngagementState | undefined

function renderState(next: EngagementState | undefined): void {
  state = next
  const gift = selectedGiftFrom(state ?? {}, config)
  const target = targetOf(config.targetCount)
  const left = Math.max(0, target - gift.count)
  counter.draw(config.title || 'Gift Tracker', gift.count, target)
  if (state) giftRow.draw(gift, ['Tracking one gift'], [gift.name], [`${left} left to hit the goal`])
  else giftRow.draw(gift, ['Waiting for gifts'], ['No gift yet'], ['Use a test gift or go live.'])
}

startOverlay({
  section: 'giftTrackerOverlay',
  defaults: giftTrackerOverlayDefaults,
  apply(section) {
    config = section
    applyBodyConfig({ position: 'center', ...section })
    renderState(state)
    panel.classList.remove('hidden')
  },
  ...followSession(renderState),
})
