import type { EngagementState, GiftInfo, PublicViewer } from '#contracts/engagement.ts'
import type { OverlayPanelSettings } from '#contracts/settings/overlay-panel.ts'
import { ask } from './ask.ts'

/**
 * What the simple overlay pages share: classes of the page body and small pieces of markup. Pages know it by this name;
 * what Create draws with is in `creator/`.
 */

const query = new URLSearchParams(location.search)
const isPreview = query.has('preview')
const isCustomize = query.has('customize')

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

function escapeHtml(value: unknown): string {
  return String(value ?? '').replace(/[&<>"']/g, character => ENTITIES[character]!)
}

function markMode(): void {
  document.body.classList.toggle('preview-mode', isPreview)
  document.body.classList.toggle('customize-mode', isCustomize)
}

/** Dresses the body in the settings of an overlay and returns them, laid over the page's defaults. */
export function applyBodyConfig<Config extends Partial<OverlayPanelSettings>>(
  config: Partial<Config> = {},
  defaults: Partial<Config> = {},
): Config {
  const merged = { ...defaults, ...config } as Config
  const kept = [...document.body.classList].filter(
    name => !/^(theme-|position-|overlay-disabled$)/.test(name),
  )
  kept.push(`theme-${merged.theme || 'crystal'}`, `position-${merged.position || 'bottomLeft'}`)
  if (merged.enabled === false && !isPreview && !isCustomize) kept.push('overlay-disabled')
  document.body.className = kept.join(' ')
  markMode()
  return merged
}

export function platformBadge(platform?: string): string {
  const name = platform || 'tiktok'
  return `<span class="platform platform-${escapeHtml(name)}">${name === 'twitch' ? 'T' : '♪'}</span>`
}

const image = (address: string) => `<img src="${escapeHtml(address)}" alt="">`

export function avatar(viewer: Partial<PublicViewer> = {}): string {
  const [initial = '?'] = viewer.displayName || viewer.username || '?'
  return `<span class="avatar">${viewer.avatarUrl ? image(viewer.avatarUrl) : escapeHtml(initial.toUpperCase())}</span>`
}

export function giftImage(gift: Partial<GiftInfo> = {}): string {
  return `<span class="gift-img">${gift.imageUrl ? image(gift.imageUrl) : '◆'}</span>`
}

export function formatTime(time?: number): string {
  return new Date(time || Date.now()).toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })
}

export function loadState(): Promise<EngagementState> {
  return ask('GET /engagement/state')
}

markMode()

export const ZintraCreator = {
  escape: escapeHtml,
  applyBodyConfig,
  platformBadge,
  avatar,
  giftImage,
  formatTime,
  loadState,
}
Object.assign(window, { ZintraCreator })
