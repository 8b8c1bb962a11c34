import '../shared/creator-mvp.css'
import type { EngagementState, GiftPayload } from '#contracts/engagement.ts'
import { element } from '../shared/element.ts'
import { followSession } from '../shared/follow-session.ts'
import { greyBlock } from '../shared/grey-block.ts'
import { isPreview } from '../shared/page-mode.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import { createCluster, fitToSource } from './cluster.ts'
import { type HighlightConfig, type HighlightItem, modeOf } from './modes.ts'
import './top-gift.css'

/** The top gift, the top streak and the gift tracker: one picture, and three rules for when it shows. */

const DEFAULT_TEST_MS = 8000
const FADE_OUT_MS = 450

const mode = modeOf(location.pathname)
const isDemo = isPreview || new URLSearchParams(location.search).has('demo')
const cluster = createCluster(mode, isDemo)
const skeleton = element('div', 'zintra-placement')
document.body.append(cluster.node)

let config: HighlightConfig = mode.defaults
let state: EngagementState | undefined
/** The item of the last state. */
let current: HighlightItem | undefined
/** Pending for as long as a test item is on the screen. */
let hideTimer: ReturnType<typeof setTimeout> | undefined
let testItem: HighlightItem | undefined
/** The highest streak that was there before one came on. It never had its turn, and has none when a simulation ends. */
let unseenStreak = 0

function showOverlay(item: HighlightItem | undefined, isNews = false): void {
  clearTimeout(hideTimer)
  testItem = undefined
  if (item && config.enabled !== false) {
    overlay.dismissPlacement()
    cluster.show(item, isNews)
  } else cluster.hide()
}

function showTest(payload: GiftPayload): void {
  if (payload.overlayTest !== mode.overlayId || config.enabled === false) return
  const item = mode.testItemFromGift(payload, config)
  showOverlay(item, true)
  if (isDemo) return
  testItem = item
  hideTimer = setTimeout(() => {
    cluster.fadeOut()
    hideTimer = setTimeout(
      () => showOverlay(mode.overlayId === 'top-gift' ? current : undefined),
      FADE_OUT_MS,
    )
  }, config.displayDurationMs || DEFAULT_TEST_MS)
}

function itemOf(snapshot: EngagementState | undefined): HighlightItem | undefined {
  return isDemo ? mode.demoItem(config) : snapshot && mode.itemFrom(snapshot, config)
}

const showsRealItem = () => cluster.isShown() && !testItem

function isDue(item: HighlightItem | undefined): boolean {
  if (mode.overlayId === 'gift-tracker') return true
  if (mode.overlayId === 'top-gift') return JSON.stringify(item) !== JSON.stringify(current)
  // A streak comes on with a new record, never with the page. Once on, it follows the record down as well.
  const before = current?.metric ?? 0
  const hasRisen = state !== undefined && (item?.metric ?? 0) > before
  if (hasRisen && !showsRealItem()) unseenStreak = before
  return hasRisen || showsRealItem()
}

const wasNeverShown = (item: HighlightItem | undefined) =>
  mode.overlayId === 'top-gift-streak' && !isDemo && (item?.metric ?? 0) <= unseenStreak

function renderState(next: EngagementState): void {
  const item = itemOf(next)
  // What the page finds when it loads is no news.
  if (isDemo || isDue(item)) showOverlay(wasNeverShown(item) ? undefined : item, state !== undefined)
  state = next
  current = item
}

function applyConfig(next: HighlightConfig): void {
  config = next
  cluster.restyle(config)
  if (config.enabled === false) overlay.dismissPlacement()
  current = itemOf(state)
  if (testItem && config.enabled !== false) cluster.show(testItem, false)
  else if (isDemo || mode.overlayId !== 'top-gift-streak' || cluster.isShown()) showOverlay(current)
}

/** It stands in for the whole picture, so it takes as much room. */
function fitSkeleton(): void {
  const { width, height } = cluster.look().layout
  skeleton.style.width = `${width}px`
  skeleton.style.height = `${height}px`
  fitToSource(skeleton, width, height)
}
addEventListener('resize', fitSkeleton)

function mountPlacementSkeleton(): void {
  const { layout, topSize, nameSize, valueSize } = cluster.look()
  skeleton.replaceChildren(
    greyBlock(0.85 * layout.gift, topSize),
    greyBlock(layout.gift, layout.gift, 24),
    ...(mode.overlayId === 'gift-tracker' ? [] : [greyBlock(0.6 * layout.gift, nameSize)]),
    greyBlock(0.65 * layout.gift, valueSize, 10),
  )
  document.body.append(skeleton)
  fitSkeleton()
}

const overlay = startOverlay({
  section: mode.section,
  defaults: mode.defaults,
  apply: applyConfig,
  ...followSession(renderState, { 'gift-alert': showTest }),
  placement: {
    overlayId: mode.overlayId,
    isIdle: () => config.enabled !== false && !cluster.isShown(),
    mount: mountPlacementSkeleton,
    unmount: () => skeleton.remove(),
  },
})
