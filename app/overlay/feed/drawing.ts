import type { PublicViewer } from '../../contracts/engagement.ts'
import type { FeedSettings } from '../../contracts/settings/feed.ts'
import coin from '../shared/art/coin.svg'
import { element } from '../shared/element.ts'
import { safeImgUrl } from '../shared/url-safe.ts'
import { type ChatRow, NOTICES, type NoticeRow } from './rows.ts'
import { nameColor } from './viewer-colors.ts'

/** The pieces that the rows of both feeds are made of. Whatever a viewer wrote goes in as text. */

function image(className: string, address: string, alt = ''): HTMLImageElement {
  const node = element('img', className)
  node.src = address
  node.alt = alt
  return node
}

export function avatar(user: PublicViewer): HTMLElement {
  return image('feed-avatar', safeImgUrl(user.avatarUrl, '/shared/demo-avatar.png'))
}

/** Set apart from the text around it, because a name can run from right to left. */
export function viewerName(user: PublicViewer, settings: FeedSettings): HTMLElement {
  const name = element('bdi', 'feed-name', user.displayName || user.username)
  name.style.color = nameColor(user, settings)
  return name
}

export function giftPicture(address: string): HTMLElement {
  const safe = safeImgUrl(address)
  return safe ? image('feed-gift', safe) : element('span', 'feed-gift', '◆')
}

export function coinChip(coins: number): HTMLElement {
  return element('span', 'feed-coins', `${coins} `, image('feed-coin', coin, '🪙'))
}

export function chatText({ user, message }: ChatRow, settings: FeedSettings): HTMLElement {
  return element('div', 'feed-text', viewerName(user, settings), ': ', element('bdi', '', message))
}

export function actionText(text: string, color: string): HTMLElement {
  const action = element('span', 'feed-action', text)
  action.style.color = color
  return action
}

export function noticeText({ kind, user, text }: NoticeRow, settings: FeedSettings): HTMLElement {
  const { emoji, color } = NOTICES[kind]
  return element('div', 'feed-text', `${emoji} `, viewerName(user, settings), ' ', actionText(text, color))
}
