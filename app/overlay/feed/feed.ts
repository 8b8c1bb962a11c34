import './feed.css'
import { resolveFont } from '../../contracts/fonts.ts'
import type { FeedSettings } from '../../contracts/settings/feed.ts'
import type { Settings } from '../../contracts/settings/settings.ts'
import { applyBodyConfig } from '../shared/creator-mvp.ts'
import { element } from '../shared/element.ts'
import { initPlacement } from '../shared/placement-skeleton.ts'
import { connect, type OverlaySocket, watchSettings } from '../shared/socket-connect.ts'
import { createColumn } from './column.ts'
import { type DemoGift, readDemoGifts } from './demo.ts'
import { avatar, chatText, noticeText } from './drawing.ts'
import { createPlaceholder } from './placeholder.ts'
import { type FeedRow, type GiftRow, isShown, noticeRow } from './rows.ts'
import { readFeedSettings, rgbChannels } from './settings.ts'
import { textColor } from './viewer-colors.ts'

/** What makes the chat feed and the gift feed different. */
export interface FeedKind<Section extends FeedSettings> {
  overlayId: 'chat-feed' | 'gift-feed'
  section: 'chatFeedOverlay' | 'giftFeedOverlay'
  defaults: Section
  showsAvatar(settings: Section): boolean
  drawGift(row: GiftRow, settings: Section): Node[]
  /** The grey shapes that stand for one row, after its avatar. */
  drawPlaceholder(settings: Section, index: number): Node[]
  listenForGifts(socket: OverlaySocket, add: (row: GiftRow) => void): void
  /** Answers one row of the preview after the other, as long as the settings leave anything to show. */
  createDemo(gifts: readonly DemoGift[]): (settings: Section) => FeedRow | undefined
}

const DEMO_INTERVAL_MS = 2500
const DEMO_ROWS_AT_START = 3

const query = new URLSearchParams(location.search)
const isPreview = query.get('preview') === '1' || query.has('customize')

export async function startFeed<Section extends FeedSettings>(kind: FeedKind<Section>): Promise<void> {
  let settings = kind.defaults
  let rows: FeedRow[] = []
  /** From the first row on: the stand-in for an idle feed never comes back. */
  let isLive = false

  const column = createColumn<FeedRow>(row => {
    const node = element('div', `feed-row is-${row.kind}`)
    node.style.color = textColor(row.user, settings)
    if (kind.showsAvatar(settings)) node.append(avatar(row.user))
    if (row.kind === 'gift') node.append(...kind.drawGift(row, settings))
    else node.append(row.kind === 'chat' ? chatText(row, settings) : noticeText(row, settings))
    return node
  })
  const feed = element('main', 'feed', column.list)
  document.body.append(feed)

  const isOff = () => !settings.enabled && !isPreview
  const keepNewest = () => {
    rows = isOff() ? [] : rows.filter(row => isShown(row.kind, settings)).slice(-settings.maxMessages)
    return rows
  }

  const apply = (section: Partial<Section> | undefined) => {
    settings = readFeedSettings(section ?? {}, kind.defaults)
    applyBodyConfig<FeedSettings>(settings)
    feed.classList.toggle('is-right', settings.alignment === 'right')
    feed.classList.toggle('has-square-avatars', settings.pfpShape === 'square')
    feed.style.fontFamily = resolveFont(settings.font).cssFamily
    feed.style.fontSize = `${settings.fontSize}px`
    feed.style.setProperty('--row-color', rgbChannels(settings.bgColor))
    feed.style.setProperty('--row-opacity', String(settings.bgOpacity))
    column.redraw(keepNewest())
  }
  apply({})

  const stored = (all: Settings) => all[kind.section] as unknown as Section
  const watcher = watchSettings(stored, all => apply(stored(all)))
  await watcher.resync()

  const socket = connect(isPreview ? {} : { onResync: watcher.resync })
  socket.on('overlay-config-update', update => {
    if (update[kind.section]) watcher.resync()
  })
  const placement = initPlacement({
    overlayId: kind.overlayId,
    isPreview,
    isIdle: () => !isLive && !isOff(),
    socket,
    ...createPlaceholder(feed, kind, () => settings),
  })

  const add = (row: FeedRow) => {
    if (isOff() || !isShown(row.kind, settings)) return
    if (!isLive) placement.dismiss()
    isLive = true
    rows.push(row)
    column.show(keepNewest())
  }

  // Unsaved settings of the customize window around a preview. Nobody else may send them.
  addEventListener('message', ({ source, data }) => {
    if (parent === window || source !== parent || data?.type !== 'config-update') return
    apply({ ...settings, ...data.config })
  })

  if (isPreview) {
    const nextRow = kind.createDemo(await readDemoGifts())
    const addDemoRow = () => {
      const row = nextRow(settings)
      if (row) add(row)
    }
    for (let count = 0; count < DEMO_ROWS_AT_START; count++) addDemoRow()
    setInterval(addDemoRow, DEMO_INTERVAL_MS)
  } else {
    socket.on('multichat-message', ({ user, message }) => add({ kind: 'chat', user, message }))
    socket.on('engagement-event', event => {
      const row = noticeRow(event)
      if (row) add(row)
    })
    kind.listenForGifts(socket, add)
  }
}
