import type { MyinstantsResult } from '#contracts/features/sound-library.ts'
import { ALLOWED_EXTENSIONS, extensionFromUrlOrName } from './audio-file.ts'
import { capName } from './sound-name.ts'

const SITE_ROOT = 'https://www.myinstants.com/'
const MYINSTANTS_HOSTS = new Set(['myinstants.com', 'www.myinstants.com'])
export const MYINSTANTS_SEARCH_BASE = `${SITE_ROOT}en/search/`
export const FALLBACK_NAME = 'Myinstants sound'
const MAX_RESULTS = 20

const BLOCK_START = /<div\s+class=(?:"instant"|'instant')/i
const SOUND_PATH = /play\(\s*["']([^"']+\.(?:mp3|wav|ogg))["']/i
const ANCHOR = /<a(\s[^<>]*)>((?:(?!<a\s).)*?)<\/a>/gis
const LINK_CLASS = /\sclass=["'](?:[^"']*\s)?instant-link["'\s]/i
const HREF = /\shref=["']([^"']*)["']/i
const PAGE_PATH = /^\/[a-z]{2}\/instant\/[^/]+\/?$/
const SITE_TITLE = / Soundboard - Instant Sound Buttons \| Myinstants\s*<\/title>/i
const NO_RESULTS_HEADING = /<h2[^<>]*>\s*No results for\s+(?:"|&quot;)/i

/** The address without its fragment, if it leads to the site over HTTPS. */
export function siteUrl(text: string, base?: string): URL | undefined {
  const url = URL.parse(text, base)
  if (url?.protocol !== 'https:' || !MYINSTANTS_HOSTS.has(url.host)) return undefined
  url.hash = ''
  return url
}

export function validateMyinstantsAudioUrl(text: string, base?: string): string | undefined {
  const url = siteUrl(text, base)
  if (!url?.pathname.startsWith('/media/sounds/')) return undefined
  return ALLOWED_EXTENSIONS.has(extensionFromUrlOrName(url.href)) ? url.href : undefined
}

function myinstantsPageUrl(link: string): string | undefined {
  const url = siteUrl(link, SITE_ROOT)
  return url && PAGE_PATH.test(url.pathname) ? url.href : undefined
}

function readBlock(block: string): MyinstantsResult | undefined {
  const link = [...block.matchAll(ANCHOR)].find(anchor => LINK_CLASS.test(anchor[1]!))
  const [, attributes = '', content = ''] = link ?? []
  const pageUrl = myinstantsPageUrl(HREF.exec(attributes)?.[1] ?? '')
  const mp3Url = validateMyinstantsAudioUrl(SOUND_PATH.exec(block)?.[1] ?? '', SITE_ROOT)
  if (!pageUrl || !mp3Url) return undefined
  return { name: capName(content.replace(/<[^<>]*>/g, ''), FALLBACK_NAME), pageUrl, mp3Url }
}

export function parseMyinstantsResults(page: string): MyinstantsResult[] {
  const results = new Map<string, MyinstantsResult>()
  for (const block of page.split(BLOCK_START).slice(1)) {
    const result = readBlock(block)
    if (result && !results.has(result.mp3Url)) results.set(result.mp3Url, result)
    if (results.size === MAX_RESULTS) break
  }
  return [...results.values()]
}

/** The site answers a search that finds nothing with a 404, as it does a page that has moved. */
export const isNoResultsPage = (page: string): boolean =>
  SITE_TITLE.test(page) && NO_RESULTS_HEADING.test(page)
