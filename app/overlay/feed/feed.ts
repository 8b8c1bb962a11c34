import type { PageSettings } from '../../contracts/features/settings.ts'
import { resolveFont } from '../../contracts/fonts.ts'
import type { FeedSettings } from '../../contracts/settings/feed.ts'
import type { Settings } from '../../contracts/settings/settings.ts'
import { applyBodyConfig } from '../shared/creator-mvp.ts'
import { element } from '../shared/element.ts'
import { initPlacement } from '../shared/placement-skeleton.ts'
import { connect, type OverlaySocket, watchSettings } from '../shared/socket-connect.ts'
import { colored, rowChannels } from './colors.ts'
import { createColumn } from './column.ts'
import { avatar } from './pictures.ts'
import { createPlaceholder } from './placeholder.ts'
import { chatRow, deedRowOf, type FeedRow } from './rows.ts'
import { readFeedSettings } from './settings.ts'
import { textColor } from './viewer-colors.ts'

export type FeedSection = 'chatFeedOverlay' | 'giftFeedOverlay'

/** What makes the chat feed and the gift feed different. */
export interface FeedKind<Section extends FeedSection> {
  overlayId: 'chat-feed' | 'gift-feed'
  section: Section
  defaults: Settings[Section]
  showsAvatar(settings: Settings[Section]): boolean
  /** The grey shapes that stand for one row, after its avatar and name. */
  drawPlaceholder(settings: Settings[Section], index: number): Node[]
  listenForGifts(socket: OverlaySocket, add: (row: FeedRow<Settings[Section]>) => void): void
  /** Answers one row of the preview after the other, as long as the settings leave anything to show. */
  createDemo(): Promise<(settings: Settings[Section]) => FeedRow<Settings[Section]> | undefined>
}

const DEMO_INTERVAL_MS = 2500
const DEMO_ROWS_AT_START = 3

const query = new URLSearchParams(location.search)
const isPreview = query.get('preview') === '1' || query.has('customize')

export async function startFeed<Section extends FeedSection>(kind: FeedKind<Section>): Promise<void> {
  type Row = FeedRow<Settings[Section]>
  let settings = kind.defaults
  let rows: Row[] = []
  /** From the first row on: the stand-in for an idle feed never comes back. */
  let isLive = false

  const column = createColumn<Row>(row => {
    const node = colored(element('div', `feed-row is-${row.look}`), textColor(row.user, settings))
    if (kind.showsAvatar(settings)) node.append(avatar(row.user.avatarUrl))
    node.append(...row.draw(settings))
    return node
  })
  const feed = element('main', 'feed', ...column.nodes)
  document.body.append(feed)

  const isOff = () => !settings.enabled && !isPreview
  const keepNewest = () => {
    rows = isOff() ? [] : rows.filter(row => row.isShown(settings)).slice(-settings.maxMessages)
    return rows
  }

  const apply = (section: Partial<Settings[Section]>) => {
    settings = readFeedSettings(section, kind.defaults)
    applyBodyConfig<FeedSettings>(settings)
    dress(feed, settings)
    feed.classList.toggle('hidden', isOff())
    column.redraw(keepNewest())
  }
  apply({})

  const stored = (all: PageSettings) => all[kind.section] as Settings[Section]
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

  const add = (row: Row) => {
    // A source stays open while the application is updated: what it can't read must not stop the column.
    if (!row.user || isOff() || !row.isShown(settings)) return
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
    const nextRow = await kind.createDemo()
    const addDemoRow = () => {
      const row = nextRow(settings)
      if (row) add(row)
    }
    for (let count = 0; count < DEMO_ROWS_AT_START; count++) addDemoRow()
    setInterval(addDemoRow, DEMO_INTERVAL_MS)
  } else {
    socket.on('multichat-message', ({ user, message }) => {
      if (message) add(chatRow(user, message))
    })
    socket.on('engagement-event', event => {
      const row = deedRowOf(event)
      if (row) add(row)
    })
    kind.listenForGifts(socket, add)
  }
}

function dress(feed: HTMLElement, settings: FeedSettings): void {
  const font = resolveFont(settings.font)
  feed.style.fontFamily = font.cssFamily
  // Display fonts come in one weight, bold by design; made bolder, their letters run together.
  feed.style.fontSynthesis = font.defaultWeight === 400 ? 'none' : ''
  feed.style.fontSize = `${settings.fontSize}px`
  feed.style.setProperty('--row-color', rowChannels(settings.bgColor))
  feed.style.setProperty('--row-opacity', String(settings.bgOpacity))
  feed.classList.toggle('is-right', settings.alignment === 'right')
  feed.classList.toggle('has-square-avatars', settings.pfpShape === 'square')
}
