import { afterAll, afterEach, expect, test } from 'vitest'
import type { RankCard } from '#contracts/features/ranks.ts'
import { streamerCardDefaults } from '#contracts/settings/streamer-card.ts'
import { createRankLookups } from '#core/ranks/lookup.ts'
import { closeBrowsers } from '#desktop/chromium/browser/browser.ts'
import { app, BrowserWindow } from '#desktop/index.ts'
import { startRankSite } from '#test/services/rank-site.ts'
import { openProfileWindow } from './profile-window.ts'

const site = await startRankSite()
app.on('window-all-closed', () => {})
afterEach(() => expect(BrowserWindow.getAllWindows()).toEqual([]))
afterAll(closeBrowsers)

function setUp() {
  const streamerCard = { ...streamerCardDefaults }
  const published: RankCard[] = []
  const lookups = createRankLookups({
    readSettings: () => ({ streamerCard }),
    cards: { publish: card => void published.push(card as RankCard) },
    openPage: openProfileWindow,
    onStatus() {},
    site: site.address,
  })
  function lookUp(username: string) {
    streamerCard.lookup = { platform: 'psn', username }
    return lookups.run(streamerCard.lookup)
  }
  return { lookUp, published }
}

test.each(['Nova', 'late', 'guarded', 'bewacht', 'nagging'])(
  'the profile "%s" is read for its newest season',
  async name => {
    const { lookUp, published } = setUp()
    expect(await lookUp(name)).toMatchObject({
      state: 'done',
      username: 'Nova <b>',
      rank: 'Diamond II',
      mmr: 1012,
    })
    expect(site.asked).toContain(`/profile/PS4/${name}`)
    expect(published.map(card => card.modes)).toEqual([
      {
        mode1v1: { rank: 'Platinum III', division: 'Division IV', mmr: 801, peak: 801 },
        mode2v2: { rank: 'Diamond II', division: 'Division III', mmr: 1012, peak: 1012 },
        modeHoops: { rank: 'Gold II', division: 'Division I', mmr: 560, peak: 560 },
      },
    ])
  },
)

test('a player who has no rank this season is shown unranked, not with the old rank', async () => {
  const { lookUp, published } = setUp()
  expect(await lookUp('Rookie')).toMatchObject({ state: 'done', username: 'Rookie', rank: 'Unranked' })
  expect(published).toMatchObject([{ username: 'Rookie', modes: {} }])
})

test.each([
  ['nobody', 'not-found'],
  ['busy', 'rate-limited'],
  ['cut', 'network'],
])('"%s" fails as %s', async (name, reason) => {
  const { lookUp, published } = setUp()
  expect(await lookUp(name)).toMatchObject({ state: 'error', reason })
  expect(published).toEqual([])
})

test('a superseded lookup is canceled and publishes nothing', async () => {
  const { lookUp, published } = setUp()
  const first = lookUp('late')
  const second = lookUp('Nova')
  expect(await first).toMatchObject({ state: 'canceled' })
  await second
  expect(published.map(card => card.lookup.username)).toEqual(['Nova'])
})
