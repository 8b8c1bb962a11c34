import type { LookupFailure, RankCard } from '#contracts/features/ranks.ts'
import { MAX_RANK_TEXT_LENGTH, profileName } from '#contracts/ranks/player.ts'
import { isRecord, type JsonRecord, readInteger, recordsOf, textOf } from '#contracts/readers.ts'
import type { RankLookup, RankMode } from '#contracts/settings/streamer-card.ts'
import { readModeRank } from './read-card.ts'

/** All that we know of the statistics site: where a profile is, and how it is read. */

export const RANK_SITE = 'https://rlstats.net'

const PLATFORM_PATHS = { epic: 'Epic', steam: 'Steam', psn: 'PS4', xbl: 'Xbox', switch: 'Switch' }

export function profileAddress(site: string, lookup: RankLookup): string {
  return `${site}/profile/${PLATFORM_PATHS[lookup.platform]}/${encodeURIComponent(profileName(lookup))}`
}

/** Runs in the site's page. A rating is its cell's own text: the children of that cell hold estimates. */
export const READ_PAGE = `(() => {
  const ownText = node => [...(node?.childNodes ?? [])]
    .filter(child => child.nodeType === Node.TEXT_NODE).map(child => child.data).join(' ')
  const [season] = [...document.querySelectorAll('#skills .block-body[data-season]')]
    .sort((a, b) => b.dataset.season - a.dataset.season)
  const playlists = [...(season?.querySelectorAll('.block-skills table, table.block-skills') ?? [])].flatMap(table => {
    const [headings = [], ranks, divisions, ratings] = [...table.rows].map(row => [...row.cells])
    return headings.map((heading, column) => ({
      heading: heading.textContent,
      rank: ranks?.[column]?.textContent,
      division: divisions?.[column]?.textContent,
      rating: ownText(ratings?.[column]),
    }))
  })
  const isUpdated = span => span.textContent.includes('Updated')
  return {
    protocol: location.protocol,
    status: performance.getEntriesByType('navigation')[0]?.responseStatus,
    title: document.title,
    isParsed: document.readyState !== 'loading',
    name: ownText([...document.querySelectorAll('h1')].find(h1 => [...h1.querySelectorAll('span')].some(isUpdated))),
    playlists,
  }
})()`

/** The first that fits counts, so "2v2 Hoops" is no Doubles. Casual play has a rating too, but no rank. */
const MODE_KEYWORDS: ReadonlyArray<[RegExp, RankMode | undefined]> = [
  [/casual|unranked/i, undefined],
  [/hoops/i, 'modeHoops'],
  [/rumble/i, 'modeRumble'],
  [/dropshot/i, 'modeDropshot'],
  [/snow/i, 'modeSnowday'],
  [/heatseeker/i, 'modeHeatseeker'],
  [/tournament/i, 'modeTournament'],
  [/quads|4v4/i, 'modeQuads'],
  [/duel/i, 'mode1v1'],
  [/doubles/i, 'mode2v2'],
  [/standard/i, 'mode3v3'],
]

const STATUS_FAILURES: Record<number, LookupFailure> = {
  404: 'not-found',
  429: 'rate-limited',
}

export type Profile = Pick<RankCard, 'username' | 'modes'>

export interface Failure {
  reason: LookupFailure
  apiStatus?: number
  /** The page may yet become a profile: this is the failure only if time runs out first. */
  mayPass?: true
}

const tidy = (text: unknown) => textOf(text).replace(/\s+/g, ' ').trim()

const modeOf = ({ heading }: JsonRecord) =>
  MODE_KEYWORDS.find(([keyword]) => keyword.test(tidy(heading)))?.[1]

function readModes(playlists: JsonRecord[]): Profile['modes'] {
  const modes: Profile['modes'] = {}
  for (const playlist of playlists) {
    const mode = modeOf(playlist)
    const digits = tidy(playlist.rating).replaceAll(',', '')
    if (!mode || !/^\d+$/.test(digits)) continue
    const rank = readModeRank({
      rank: tidy(playlist.rank),
      division: tidy(playlist.division),
      mmr: Number(digits),
    })
    if (rank) modes[mode] ??= rank
  }
  return modes
}

/** As every player is when a season begins: the site then gives estimates, but no rating. */
const isUnranked = (playlist: JsonRecord) =>
  modeOf(playlist) !== undefined && tidy(playlist.rank).toLowerCase() === 'unranked'

/** What `READ_PAGE` has answered, which is the site's word and may be anything. */
export function judgePage(page: unknown): Profile | Failure {
  if (!isRecord(page)) return { reason: 'network', mayPass: true }
  // The site's guard answers with a failing status too, and then lets a browser through by itself.
  if (/just a moment/i.test(tidy(page.title))) return { reason: 'blocked', mayPass: true }
  // Half a page of the guard has its status already, but not yet its title.
  if (!page.isParsed) return { reason: 'network', mayPass: true }
  const apiStatus = readInteger(page.status) ?? 0
  // In a browser of another language the guard has another title, so its status alone is reason to wait.
  if (apiStatus === 403) return { reason: 'blocked', apiStatus, mayPass: true }
  if (apiStatus >= 400) return { reason: STATUS_FAILURES[apiStatus] ?? 'network', apiStatus }
  if (page.protocol === 'chrome-error:') return { reason: 'network' }
  if (!tidy(page.protocol).startsWith('http')) return { reason: 'network', mayPass: true }

  const playlists = recordsOf(page.playlists)
  const modes = readModes(playlists)
  if (Object.keys(modes).length === 0 && !playlists.some(isUnranked))
    return { reason: 'unreadable', mayPass: true }
  return { username: tidy(page.name).slice(0, MAX_RANK_TEXT_LENGTH), modes }
}
