import type { ComponentType } from 'preact'
import analytics from '../icons/analytics.svg'
import battles from '../icons/battles.svg'
import chatTools from '../icons/chat-tools.svg'
import controllerOverlays from '../icons/controller-overlays.svg'
import gifts from '../icons/gifts.svg'
import goalOverlays from '../icons/goal-overlays.svg'
import home from '../icons/home.svg'
import overlays from '../icons/overlays.svg'
import settings from '../icons/settings.svg'
import spotify from '../icons/spotify.svg'
import tts from '../icons/tts.svg'
import zintraCreate from '../icons/zintra-create.svg'
import { GiftBrowserPanel } from './features/gift-browser/gift-browser.tsx'
import { HomePanel } from './features/home/home.tsx'
import { OverlaysPanel } from './features/overlays/overlays.tsx'
import { StreamToolsPanel } from './features/stream-tools/stream-tools.tsx'

interface NavItemBase {
  panel: string
  label: string
  badge?: string
  icon: string
  /** What the panel shows may have changed elsewhere, so opening it reads the settings again. */
  reloadsSettings?: boolean
}

/** A panel either has its component or says in one line what is missing. */
export type NavItem = NavItemBase & ({ Panel: ComponentType<{ visits: number }> } | { missing: string })

/** The panels of the dashboard, in the order of the sidebar. */
export const navItems: readonly NavItem[] = [
  { panel: 'home', label: 'Dashboard', icon: home, Panel: HomePanel },
  {
    panel: 'creator',
    label: 'Zintra Create',
    badge: 'Beta',
    icon: zintraCreate,
    missing: 'Building your own alerts from layers is not in this build yet.',
  },
  { panel: 'overlays', label: 'Overlays', icon: overlays, Panel: OverlaysPanel },
  {
    panel: 'chatbattle',
    label: 'Battles!',
    icon: battles,
    reloadsSettings: true,
    missing: 'Chat battles and the boss battle are not in this build yet.',
  },
  {
    panel: 'goaloverlays',
    label: 'Goal Overlays',
    icon: goalOverlays,
    reloadsSettings: true,
    missing: 'Goals for likes, followers, coins and more are not in this build yet.',
  },
  {
    panel: 'controlleroverlays',
    label: 'Controller Overlays',
    icon: controllerOverlays,
    missing: 'A live picture of your game pad is not in this build yet.',
  },
  {
    panel: 'chattools',
    label: 'Stream Tools',
    icon: chatTools,
    reloadsSettings: true,
    Panel: StreamToolsPanel,
  },
  {
    panel: 'tts',
    label: 'TTS',
    icon: tts,
    reloadsSettings: true,
    missing: 'Reading chat aloud is not in this build yet.',
  },
  {
    panel: 'spotify',
    label: 'Spotify',
    icon: spotify,
    reloadsSettings: true,
    missing: 'Song requests from chat are not in this build yet.',
  },
  { panel: 'giftbrowser', label: 'Gift Browser', icon: gifts, Panel: GiftBrowserPanel },
  {
    panel: 'analytics',
    label: 'Stats',
    icon: analytics,
    missing: 'Statistics of your streams are not in this build yet.',
  },
  {
    panel: 'settings',
    label: 'Settings',
    icon: settings,
    reloadsSettings: true,
    missing: 'Platform connections and the connection check are not in this build yet.',
  },
]
