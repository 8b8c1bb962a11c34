import type { AnnouncementAnswer, Article, Community } from '#contracts/features/news.ts'
import {
  COMMUNITY_INVITE_URL,
  DOWNLOAD_HOST,
  isPlaceholder,
  WEB_SITE_URL,
} from '#contracts/maker-addresses.ts'
import { isRecord } from '#contracts/readers.ts'
import { readUpTo } from '../read-up-to.ts'
import { acceptAddress } from './accept-address.ts'
import { readAnnouncement } from './announcement.ts'
import { readArticles } from './articles.ts'

const TIMEOUT_MS = 5000
const MAX_BYTES = 1024 * 1024
const INVITE_HOSTS = ['discord.com', 'discord.gg']
const MAKER = { site: WEB_SITE_URL, downloadHost: DOWNLOAD_HOST, invite: COMMUNITY_INVITE_URL }

export interface NewsOptions {
  fetch: typeof fetch
  installedVersion: string
  addresses?: typeof MAKER
}

/** Fetches for the cards of the home panel, whose page may ask nobody but us. Nothing here ever fails aloud. */
export function createNews({ fetch, installedVersion, addresses = MAKER }: NewsOptions) {
  const { site, downloadHost, invite } = addresses
  const fallbackInvite = acceptAddress(invite, INVITE_HOSTS) ?? null

  /** Undefined for every failure. Being offline is ordinary, and not worth a log line a minute. */
  async function fetchJson(address: string): Promise<unknown> {
    if (isPlaceholder(address)) return undefined
    try {
      const signal = AbortSignal.timeout(TIMEOUT_MS)
      const response = await fetch(`${address}?t=${Date.now()}`, { cache: 'no-store', signal })
      const body = await readUpTo(response, MAX_BYTES)
      return response.ok && body ? JSON.parse(new TextDecoder().decode(body)) : undefined
    } catch {
      return undefined
    }
  }

  return {
    async getAnnouncement(): Promise<AnnouncementAnswer> {
      const file = await fetchJson(`https://${downloadHost}/announcement.json`)
      if (file === undefined) return { failed: true }
      return { failed: false, announcement: readAnnouncement(file, installedVersion, downloadHost) }
    },

    /** Null while there is no site: then there is no card either. */
    async getCommunity(): Promise<Community | null> {
      if (isPlaceholder(site)) return null
      const widget = await fetchJson(`${site}/api/discord-widget`)
      if (!isRecord(widget)) return { online: null, invite: fallbackInvite }
      return {
        online: typeof widget.presence_count === 'number' ? widget.presence_count : 0,
        invite: acceptAddress(widget.instant_invite, INVITE_HOSTS) ?? fallbackInvite,
      }
    },

    getArticles: async (): Promise<Article[]> => readArticles(await fetchJson(`${site}/articles.json`), site),
  }
}
