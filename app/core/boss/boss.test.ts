import { expect, it } from 'vitest'
import { type BossOverlaySettings, bossOverlayDefaults } from '#contracts/settings/boss-overlay.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { createBoss } from './boss.ts'

/** Every hit deals 10 unless `random` is given. Timers come `lateMs` late, as on a busy event loop. */
function setUp(changes: Partial<BossOverlaySettings> = {}, { random = (): number => 0.99, lateMs = 0 } = {}) {
  const { clock, advance } = createManualClock()
  const bossOverlay = { ...bossOverlayDefaults, likeThreshold: 20, ...changes }
  const sent: Array<{ event: string; payload: unknown; at: number }> = []
  const startedAt = clock.monotonicNow()
  const boss = createBoss({
    readSettings: () => ({ bossOverlay }),
    broadcast: (event, ...[payload]) => sent.push({ event, payload, at: clock.monotonicNow() - startedAt }),
    random,
    ...clock,
    setTimeout: ((run: () => void, ms: number) => clock.setTimeout(run, ms + lateMs)) as typeof setTimeout,
  })
  return {
    boss,
    bossOverlay,
    advance,
    sent,
    heard: (name: string) => sent.filter(({ event }) => event === name).map(({ payload }) => payload),
    like: (name: string, count: number) => boss.queueLikes(count, { userId: name, username: name }),
    gift: (diamondCount: number, repeatCount = 1) =>
      boss.registerGift({ userId: 'gia', username: 'gia', diamondCount, repeatCount, giftName: 'Lion' }),
  }
}

it.each([0, 420])('gives a level without likes 60 s, with timers %i ms late', lateMs => {
  const { boss, advance, sent } = setUp({}, { lateMs })
  boss.beginRun()
  advance(120_000)
  const [, spawn, , escaped] = sent
  expect(sent.map(({ event }) => event.slice(5)).join(' ')).toBe('state spawn state escaped state state')
  expect(spawn!.at).toBe(5000 + lateMs)
  expect(escaped!.at - spawn!.at).toBe(60_000)
  expect(boss.getState().boss).toMatchObject({ presentation: 'hidden', phase: 'idle', generation: 2 })
})

it('lets no like fell a boss whose time has run out', () => {
  const { boss, advance, like, heard } = setUp({}, { lateMs: 7000 })
  boss.beginRun({ skipIntro: true })
  advance(61_000)
  like('anna', 9999)
  boss.runTestHit()
  expect([heard('boss-hit').length, heard('boss-escaped').length]).toEqual([0, 1])
})

it('counts likes toward a hit for each viewer alone, and anew in each level', () => {
  const { boss, advance, like } = setUp()
  boss.beginRun({ skipIntro: true })
  like('anna', 45)
  for (const name of ['ben', 'cleo']) like(name, 15)
  advance(80)
  expect(boss.getState()).toMatchObject({ boss: { hp: 100 }, likes: { currentLikes: 35 }, lps: { lps: 75 } })
  like('anna', 15)
  advance(1001)
  expect(boss.getState()).toMatchObject({ boss: { hp: 90 }, lps: { lps: 0, totalLikes: 90 } })

  boss.skipLevel()
  like('ben', 15)
  advance(80)
  expect(boss.getState()).toMatchObject({ boss: { hp: 132, level: 2 }, likes: { currentLikes: 15 } })
})

it('carries the time left and 15 s into the next level, and credits all who liked in time', () => {
  const { boss, advance, like, heard } = setUp()
  boss.beginRun({ skipIntro: true })
  advance(22_400)
  like('anna', 400)
  like('ben', 400)
  advance(80)
  like('late', 400)
  advance(2500)
  expect(heard('boss-hit')).toHaveLength(12)
  expect(heard('boss-defeated')).toMatchObject([{ level: 1, nextLevel: 2, generation: 1 }])
  expect(heard('boss-spawn')[1]).toMatchObject({ level: 2, maxHp: 132, timer: expect.closeTo(52.52) })
  expect(boss.getState().contributors).toMatchObject([
    { username: 'anna', likes: 400, hits: 20, damage: 120 },
    { username: 'ben', likes: 400, hits: 0, damage: 0 },
  ])
})

it('is followed by nothing after a stop in the pause, and starts afresh once it is hidden', () => {
  const { boss, advance, like, gift, heard } = setUp()
  boss.beginRun({ skipIntro: true })
  gift(600)
  like('anna', 400)
  advance(80)
  expect([boss.stopRun(), boss.beginRun()]).toEqual([true, false])
  advance(10_000)
  expect(heard('boss-spawn')).toHaveLength(1)
  expect([boss.stopRun(), boss.beginRun()]).toEqual([false, true])
  expect(boss.getState()).toMatchObject({ multiplier: { activeMultiplier: 1 }, contributors: [] })
})

it('draws each damage from 2 to 10 equally often, critical from 7', () => {
  let draws = 0
  const { boss, advance, like, heard } = setUp({}, { random: () => (draws++ + 0.5) / 9 })
  boss.beginRun({ skipIntro: true })
  like('anna', 180)
  advance(80)
  const damages = [2, 3, 4, 5, 6, 7, 8, 9, 10]
  expect(heard('boss-hit')).toMatchObject(damages.map(damage => ({ damage, isCrit: damage >= 7 })))
})

it.each([
  [true, 1.75, 1],
  [false, 1, 0],
])('counts coins only during a level (overdrive %s)', (giftMultiplierEnabled, activeMultiplier, events) => {
  const { boss, advance, gift, heard } = setUp({ giftMultiplierEnabled })
  boss.beginRun()
  gift(5000)
  advance(5000)
  gift(1200)
  gift(99, 5)
  expect(heard('boss-multiplier')).toHaveLength(events)
  expect(boss.getState()).toMatchObject({
    multiplier: { activeMultiplier, coinsTotal: 1299, coinsToNext: 701, tier: 'x1.75', nextTier: 'x2' },
    contributors: [{ gifts: 6 }],
  })
})

it.each([
  [0, 100],
  ['abc', 100],
  [5, 20],
  ['150', 150],
])('reads a base HP of %s as %i', (maxHp, expected) => {
  const { boss } = setUp({ maxHp: maxHp as number })
  expect(boss.runTestGift().boss.maxHp).toBe(expected)
})

it('ends the run when it is switched off, and then ignores the room', () => {
  const { boss, bossOverlay, advance, like, heard } = setUp()
  boss.runTestHit()
  bossOverlay.enabled = false
  boss.configure()
  like('anna', 500)
  advance(2000)
  expect(heard('boss-stop')).toHaveLength(1)
  expect(boss.runTestHit()).toMatchObject({ boss: { presentation: 'hidden' }, lps: { totalLikes: 20 } })
})

it('pushes at most ten states a second in a storm, each with the five best of all', () => {
  const { boss, advance, like, heard } = setUp({ likeThreshold: 1000 })
  boss.beginRun({ skipIntro: true })
  for (let viewer = 0; viewer < 10_000; viewer++) {
    like(`v${viewer}`, viewer % 2000 === 7 ? 9 : 1)
    advance(1)
  }
  expect(heard('boss-state').length).toBeLessThanOrEqual(100)
  const best = boss.getState().contributors.map(({ username }) => username)
  expect(best).toEqual(['v7', 'v2007', 'v4007', 'v6007', 'v8007'])
})
