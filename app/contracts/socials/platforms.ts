import {
  SOCIALS_HANDLE_MAX,
  SOCIALS_LABEL_MAX,
  type SocialAccount,
  type SocialsOverlaySettings,
  socialsClean,
} from '../settings/socials-overlay.ts'
import { SOCIAL_GLYPHS as glyphs } from './glyphs.ts'
import * as marks from './marks.ts'

export interface SocialPlatform {
  id: string
  name: string
  /** Takes any text, and shows the streamer's label in place of a name. */
  custom?: true
  /** Stands before the handle. */
  prefix: string
  /** Capitals would lead somewhere else, or nowhere, so no look may show the handle in them. */
  keepsCase?: true
  placeholder: string
  pattern?: RegExp
  /** By which a pasted link is recognised. */
  hosts: readonly string[]
  /** The background of its icon, a colour or a gradient, and the colour of the glyph on it. */
  tile: string
  fg: string
  /** The platform's own mark, since pointing at an account there is what it is for. On a grid of 24. */
  path: string
}

export const DISCORD_INVITE_HOST = 'discord.gg'

const USUAL = { prefix: '', placeholder: 'yourname', hosts: [], fg: '#ffffff' }
const CUSTOM = {
  ...USUAL,
  name: 'Custom',
  custom: true,
  keepsCase: true,
  placeholder: 'your text',
  tile: '#ec4899',
  path: glyphs.star,
} as const

/** In the order in which they are offered. */
export const SOCIAL_PLATFORMS: readonly SocialPlatform[] = [
  {
    ...USUAL,
    id: 'tiktok',
    name: 'TikTok',
    prefix: '@',
    pattern: /^[\w.]{2,24}$/,
    hosts: ['tiktok.com'],
    tile: '#000000',
    path: marks.tiktok,
  },
  {
    ...USUAL,
    id: 'instagram',
    name: 'Instagram',
    prefix: '@',
    pattern: /^[\w.]{1,30}$/,
    hosts: ['instagram.com', 'instagr.am'],
    tile: 'linear-gradient(45deg, #feda75, #fa7e1e, #d62976, #962fbf, #4f5bd5)',
    path: marks.instagram,
  },
  {
    ...USUAL,
    id: 'youtube',
    name: 'YouTube',
    prefix: '@',
    pattern: /^[\p{L}\p{N}._-]{1,40}$/u,
    hosts: ['youtube.com', 'youtu.be'],
    tile: '#ff0000',
    path: marks.youtube,
  },
  {
    ...USUAL,
    id: 'twitch',
    name: 'Twitch',
    pattern: /^\w{1,25}$/,
    hosts: ['twitch.tv'],
    tile: '#9146ff',
    path: marks.twitch,
  },
  {
    ...USUAL,
    id: 'kick',
    name: 'Kick',
    pattern: /^[\w-]{1,25}$/,
    hosts: ['kick.com'],
    tile: '#53fc19',
    fg: '#000000',
    path: marks.kick,
  },
  {
    ...USUAL,
    id: 'x',
    name: 'X',
    prefix: '@',
    pattern: /^\w{1,15}$/,
    hosts: ['x.com', 'twitter.com'],
    tile: '#000000',
    path: marks.x,
  },
  {
    ...USUAL,
    id: 'facebook',
    name: 'Facebook',
    prefix: '/',
    placeholder: 'yourpage',
    pattern: /^[\w.-]{1,40}$/,
    hosts: ['facebook.com', 'fb.com'],
    tile: '#0866ff',
    path: marks.facebook,
  },
  {
    ...USUAL,
    id: 'discord',
    name: 'Discord',
    prefix: `${DISCORD_INVITE_HOST}/`,
    keepsCase: true,
    placeholder: 'yourcode',
    pattern: /^[A-Za-z0-9-]{2,32}$/,
    hosts: [DISCORD_INVITE_HOST, 'discord.com', 'discordapp.com'],
    tile: '#5865f2',
    path: marks.discord,
  },
  {
    ...USUAL,
    id: 'snapchat',
    name: 'Snapchat',
    prefix: '@',
    pattern: /^[\w.-]{3,15}$/,
    hosts: ['snapchat.com'],
    tile: '#fffc00',
    fg: '#000000',
    path: marks.snapchat,
  },
  {
    ...USUAL,
    id: 'threads',
    name: 'Threads',
    prefix: '@',
    pattern: /^[\w.]{1,30}$/,
    hosts: ['threads.com', 'threads.net'],
    tile: '#000000',
    path: marks.threads,
  },
  {
    ...USUAL,
    id: 'bluesky',
    name: 'Bluesky',
    prefix: '@',
    placeholder: 'yourname.bsky.social',
    pattern: /^[A-Za-z0-9.-]{3,40}$/,
    hosts: ['bsky.app'],
    tile: '#1185fe',
    path: marks.bluesky,
  },
  {
    ...USUAL,
    id: 'reddit',
    name: 'Reddit',
    prefix: 'u/',
    pattern: /^[\w-]{3,20}$/,
    hosts: ['reddit.com'],
    tile: '#ff4500',
    path: marks.reddit,
  },
  {
    ...USUAL,
    id: 'patreon',
    name: 'Patreon',
    prefix: '/',
    pattern: /^[\w-]{1,40}$/,
    hosts: ['patreon.com'],
    tile: '#ff424d',
    path: marks.patreon,
  },
  {
    ...USUAL,
    id: 'steam',
    name: 'Steam',
    pattern: /^[\w-]{2,32}$/,
    hosts: ['steamcommunity.com'],
    tile: '#171a21',
    path: marks.steam,
  },
  {
    ...USUAL,
    id: 'telegram',
    name: 'Telegram',
    prefix: '@',
    pattern: /^\w{5,32}$/,
    hosts: ['t.me', 'telegram.me'],
    tile: '#26a5e4',
    path: marks.telegram,
  },
  {
    ...USUAL,
    id: 'spotify',
    name: 'Spotify',
    pattern: /^[\w.-]{1,40}$/,
    hosts: ['spotify.com'],
    tile: '#1ed760',
    fg: '#000000',
    path: marks.spotify,
  },
  {
    ...USUAL,
    id: 'website',
    name: 'Website',
    keepsCase: true,
    placeholder: 'example.com',
    pattern: /^[A-Za-z0-9-]+(\.[A-Za-z0-9-]+)+(\/[\w.~%/-]*)?$/,
    tile: '#6d5bd0',
    path: glyphs.globe,
  },
  { ...CUSTOM, id: 'custom1' },
  { ...CUSTOM, id: 'custom2' },
]

/** None for a platform that a newer release has saved. */
export const platformOf = (id: string) => SOCIAL_PLATFORMS.find(platform => platform.id === id)

export const clean = (value: unknown, limit = SOCIALS_HANDLE_MAX) => socialsClean(value, limit)

export function isValid(id: string, handle: string): boolean {
  const platform = platformOf(id)
  const text = clean(handle)
  if (!platform || !text) return false
  return platform.pattern?.test(text) ?? true
}

/** The accounts that go on the show. */
export function shownAccounts(accounts: readonly SocialAccount[]): SocialAccount[] {
  return accounts.filter(({ enabled, platform, handle }) => enabled && isValid(platform, handle))
}

export const DEMO_ACCOUNTS: readonly SocialAccount[] = ['tiktok', 'instagram', 'youtube'].map(platform => ({
  platform,
  handle: 'yourname',
  label: '',
  enabled: true,
}))

export function display(id: string, handle: string): string {
  const platform = platformOf(id)
  const text = clean(handle)
  return platform && text ? platform.prefix + text : ''
}

export function nameFor(id: string, label = ''): string {
  const platform = platformOf(id)
  if (platform?.custom) return clean(label, SOCIALS_LABEL_MAX) || 'Link'
  return platform?.name ?? ''
}

/** The small line above a handle. */
export function caption(id: string, label: string, style: SocialsOverlaySettings['labelStyle']): string {
  const platform = platformOf(id)
  if (!platform || style === 'handle') return ''
  const canBeFollowed = !platform.custom && id !== 'website'
  return style === 'followOn' && canBeFollowed ? `Follow on ${platform.name}` : nameFor(id, label)
}
