import analytics from '../../icons/analytics.svg'
import battles from '../../icons/battles.svg'
import chatTools from '../../icons/chat-tools.svg'
import controllerOverlays from '../../icons/controller-overlays.svg'
import gifts from '../../icons/gifts.svg'
import goalOverlays from '../../icons/goal-overlays.svg'
import home from '../../icons/home.svg'
import overlays from '../../icons/overlays.svg'
import settings from '../../icons/settings.svg'
import spotify from '../../icons/spotify.svg'
import tts from '../../icons/tts.svg'
import zintraCreate from '../../icons/zintra-create.svg'

interface Entry {
  panel: string
  label: string
  badge?: string
  icon: string
  /** What the panel shows may have changed elsewhere, so opening it reads the settings again. */
  reloadsSettings?: boolean
}

/** The panels of the dashboard, in the order of the sidebar. */
const ENTRIES = [
  { panel: 'home', label: 'Dashboard', icon: home },
  { panel: 'creator', label: 'Zintra Create', badge: 'Beta', icon: zintraCreate },
  { panel: 'overlays', label: 'Overlays', icon: overlays },
  { panel: 'chatbattle', label: 'Battles!', icon: battles, reloadsSettings: true },
  { panel: 'goaloverlays', label: 'Goal Overlays', icon: goalOverlays, reloadsSettings: true },
  { panel: 'controlleroverlays', label: 'Controller Overlays', icon: controllerOverlays },
  { panel: 'chattools', label: 'Stream Tools', icon: chatTools, reloadsSettings: true },
  { panel: 'tts', label: 'TTS', icon: tts, reloadsSettings: true },
  { panel: 'spotify', label: 'Spotify', icon: spotify, reloadsSettings: true },
  { panel: 'giftbrowser', label: 'Gift Browser', icon: gifts },
  { panel: 'analytics', label: 'Stats', icon: analytics },
  { panel: 'settings', label: 'Settings', icon: settings, reloadsSettings: true },
] as const satisfies readonly Entry[]

export type PanelId = (typeof ENTRIES)[number]['panel']

export type NavItem = Entry & { panel: PanelId }

export const navItems: readonly NavItem[] = ENTRIES

/** The tabs of Stream Tools. The name is remembered and marks the tab for other parts of the page. */
export const TOOLS = [
  { name: 'sounds', label: 'Sound Alerts' },
  { name: 'soundboard', label: 'Soundboard' },
  { name: 'keystrokes', label: 'Simulated Keystrokes' },
  { name: 'follow', label: 'Follow Thank You' },
  { name: 'commands', label: 'Custom Commands' },
  { name: 'socials', label: 'Socials' },
] as const

export type ToolName = (typeof TOOLS)[number]['name']
