import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RankLookupStatus } from '#contracts/features/ranks.ts'
import { type RankLookup, streamerCardDefaults } from '#contracts/settings/streamer-card.ts'
import { createRankLookups } from './lookup.ts'

const NOVA: RankLookup = { platform: 'epic', username: 'Nova' }
const EMPTY = { protocol: 'https:', status: 200, isParsed: true }
const PROFILE = { ...EMPTY, playlists: [{ heading: '2v2 Doubles', rank: 'Gold I', rating: '500' }] }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Without a `page`, the site hangs. */
function setUp(page?: object) {
  const streamerCard = { ...streamerCardDefaults, lookup: NOVA }
  const opened: string[] = []
  const pushed: RankLookupStatus[] = []
  const [publish, close] = [vi.fn(), vi.fn()]
  const lookups = createRankLookups({
    readSettings: () => ({ streamerCard }),
    cards: { publish },
    openPage(address) {
      opened.push(address)
      return { evaluate: () => (page ? Promise.resolve(page) : new Promise(() => {})), close }
    },
    onStatus: status => pushed.push(status),
    random: () => 1,
  })
  async function runOut(lookup: unknown = NOVA) {
    const result = lookups.run(lookup)
    await vi.advanceTimersByTimeAsync(30_000)
    return result
  }
  return { lookups, runOut, streamerCard, opened, pushed, publish, close }
}

test.each([
  ['stadia', 'Nova'],
  ['epic', ' '],
  ['epic', '..'],
  ['epic', 'a'.repeat(65)],
  ['epic', 'a\nb'],
  ['epic', '\ud800'],
  ['steam', 'https://example.com/id/../'],
])('%s %j is invalid and asks nobody', async (platform, username) => {
  const { runOut, opened } = setUp()
  expect(await runOut({ platform, username })).toMatchObject({ state: 'error', reason: 'invalid' })
  expect(opened).toEqual([])
})

test.each([
  ['steam', 'https://steamcommunity.com/id/nova/?l=en', 'Steam/nova'],
  ['epic', '../a b?', 'Epic/..%2Fa%20b%3F'],
])('%s %j is found at %s', async (platform, username, path) => {
  const { runOut, opened } = setUp()
  await runOut({ platform, username })
  expect(opened).toEqual([`https://rlstats.net/profile/${path}`])
})

test.each([
  ['network', undefined, false],
  ['unreadable', EMPTY, false],
  ['network', { ...EMPTY, status: 403, isParsed: false }, false],
  ['rate-limited', { ...EMPTY, status: 429 }, true],
  ['blocked', { ...EMPTY, status: 403, title: 'Just a moment...' }, true],
  ['blocked', { ...EMPTY, status: 403 }, true],
])('%s closes the page, publishes nothing and backs off if it must', async (reason, page, backsOff) => {
  const { runOut, opened, publish, close } = setUp(page)
  const status = await runOut()
  expect([status.reason, status.retryAt !== undefined]).toEqual([reason, backsOff])
  expect(close).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(14 * 60_000)
  expect(await runOut()).toMatchObject({ reason })
  expect(opened).toHaveLength(backsOff ? 1 : 2)
  await vi.advanceTimersByTimeAsync(31_000)
  await runOut()
  expect(opened).toHaveLength(backsOff ? 2 : 3)
  expect(publish).not.toHaveBeenCalled()
})

test('the same request is joined, and a result for a player who is no longer saved is dropped', async () => {
  const { lookups, runOut, streamerCard, opened, pushed, publish } = setUp(PROFILE)
  const both = Promise.all([lookups.run(NOVA), runOut()])
  streamerCard.lookup = { platform: 'steam', username: 'Nova' }
  expect(await both).toMatchObject([{ state: 'canceled' }, { state: 'canceled' }])
  expect(opened).toHaveLength(1)
  expect(pushed).toMatchObject([{ state: 'looking' }])
  expect(publish).not.toHaveBeenCalled()
})

test('a mode without a rating has no MMR, and a card that was not saved is no success', async () => {
  const { runOut, streamerCard, publish } = setUp(PROFILE)
  streamerCard.mode = 'modeHoops'
  expect(await runOut()).toMatchObject({ state: 'done', username: 'Nova', rank: 'Unranked', mmr: undefined })
  publish.mockImplementation(() => {
    throw new Error('disk full')
  })
  expect(await runOut()).toMatchObject({ state: 'error' })
})

test('the refresh yields to a running lookup, and rests while the card is off', async () => {
  const { lookups, runOut, streamerCard, opened } = setUp()
  lookups.startRefreshing()
  expect(await runOut()).toMatchObject({ reason: 'network' })
  await vi.advanceTimersByTimeAsync(8000 + 327_000 - 30_001)
  expect(opened).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(opened).toHaveLength(2)
  streamerCard.enabled = false
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(opened).toHaveLength(2)
})
