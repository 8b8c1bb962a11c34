import type { EngagementState, GiftPayload } from '#contracts/engagement.ts'
import { giftOverlayDefaults } from '#contracts/settings/gift-overlay.ts'
import { applyBodyConfig } from '../shared/creator-mvp.ts'
import { element, setText } from '../shared/element.ts'
import { followSession } from '../shared/follow-session.ts'
import { createCounter, createGiftRow, mountPanel } from '../shared/gift-panel/panel.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import { targetOf } from '../shared/tracked-gift.ts'
import './gifts.css'

/** The gift rush: one gift against a goal, every gift as it comes, and who leads. */

function createCard(heading: string) {
  const name = element('bdi', 'name')
  const figure = element('span', 'value')
  return {
    node: element('div', 'leader', element('div', 'kicker', heading), element('p', '', name, figure)),
    draw(who: string, howMuch = ''): void {
      setText(name, who)
      setText(figure, howMuch)
    },
  }
}

const counter = createCounter('Zintra Gifts')
const giftRow = createGiftRow()
const alertBox = element('div', 'gift-alert', giftRow.node)
const topGifter = createCard('Top Gifter')
const topStreak = createCard('Top Streak')
const panel = mountPanel(
  counter.head,
  counter.bar,
  alertBox,
  element('div', 'leaders', topGifter.node, topStreak.node),
)

let config = giftOverlayDefaults
let state: EngagementState | undefined
let hideTimer: ReturnType<typeof setTimeout> | undefined

function renderState(next: EngagementState | undefined): void {
  state = next
  const current = Number(state?.giftCounts[config.counterGiftName]) || 0
  counter.draw(config.title || 'Gift Rush', current, targetOf(config.counterGoal))
  const gifter = state?.leaderboards.gifters[0]
  if (gifter) topGifter.draw(gifter.user.displayName, ` · ${gifter.coins} coins`)
  else topGifter.draw('No gifts yet')
  const streak = state?.leaderboards.streaks[0]
  const record = state?.giftHighlights.streak.best
  // Of equally long ones, the overlay of the top streak shows the first. Two names would confuse the viewers.
  const leader = record?.count === streak?.repeatCount ? record : streak
  if (streak && leader) topStreak.draw(leader.user.displayName, ` · x${streak.repeatCount}`)
  else topStreak.draw('No streak yet')
}

function showGift({ user, gift, repeatCount, value }: GiftPayload): void {
  giftRow.draw(gift, [user.displayName, ' sent'], [gift.name, ` x${repeatCount}`], [`${value} coins`])
  alertBox.classList.add('is-shown')
  clearTimeout(hideTimer)
  hideTimer = setTimeout(
    () => alertBox.classList.remove('is-shown'),
    config.alertDurationMs || giftOverlayDefaults.alertDurationMs,
  )
}

startOverlay({
  section: 'giftOverlay',
  defaults: giftOverlayDefaults,
  apply(section) {
    config = applyBodyConfig(section)
    renderState(state)
    panel.classList.remove('hidden')
  },
  ...followSession(renderState, { 'gift-alert': showGift, 'gift-streak': showGift }),
})
