import { beforeEach, expect, test, vi } from 'vitest'
import type { EngagementEvent } from '#contracts/engagement.ts'
import { normalizeSoundAlerts } from '#contracts/settings/sound-alerts.ts'
import { normalizeSoundEvents } from '#contracts/settings/sound-events.ts'
import type { AvailableKind } from '../kinds.ts'
import { buildLegacyImport, legacyImportable } from '../legacy-import.ts'
import { type AlertSettings, createAlertPlayer } from './alert-player.ts'

beforeEach(() => {
  vi.useFakeTimers()
  return vi.useRealTimers
})

const soundLibrary = ['a', 'b', 'c'].map(id => ({
  id,
  name: id,
  source: 'upload' as const,
  localPath: id,
  createdAt: '',
}))

const rule = (trigger: object, limits = {}, soundId = 'a', volume = 100) => ({
  enabled: true,
  trigger,
  limits,
  sound: { soundId, volume },
})
const band = (coinsMin: number, coinsMax: number | null, soundId = 'a') =>
  rule({ kind: 'any_gift', coinsMin, coinsMax }, {}, soundId)
const each = (limits = {}) => rule({ kind: 'any_gift' }, { comboMode: 'each', ...limits })

const settingsOf = (rules: object[], events = {}): AlertSettings => ({
  soundLibrary,
  soundAlerts: normalizeSoundAlerts({ rules: rules.map((one, index) => ({ id: `r${index}`, ...one })) }),
  soundEvents: normalizeSoundEvents({ events }),
})

const event = (type: string, payload = {}, username = 'Anna') =>
  ({ type, payload: { user: { id: username, username, displayName: '' }, ...payload } }) as EngagementEvent
const gift = (repeatCount: number, isFinal = true, coins = 1, name = 'Rose') =>
  event('gift', { gift: { id: `id-${name}`, name, coins }, repeatCount, isFinal, value: coins * repeatCount })
const steps = (...counts: number[]) => counts.map(count => gift(count, false))
const likes = (...totals: number[]) => totals.map(total => event('like', { count: 1, total }))

/** A number is a pause in milliseconds. */
type Script = (EngagementEvent | number)[]

function start(rules: object[], events = {}, random = 0) {
  type Handlers = Partial<Record<'onended' | 'onplaying' | 'onwaiting' | 'onerror', () => void>>
  const clips: ({ soundId: string; volume: number; stopped: boolean } & Handlers)[] = []
  const player = createAlertPlayer({
    monotonicNow: Date.now,
    random: () => random,
    createAudio(soundId) {
      const clip = {
        soundId,
        volume: 1,
        stopped: false,
        play: async () => {},
        pause: () => Object.assign(clip, { stopped: true }),
        removeAttribute() {},
        load() {},
      }
      clips.push(clip)
      return clip as unknown as HTMLAudioElement
    },
  })
  player.applySettings(settingsOf(rules, events))
  const send = (...script: EngagementEvent[]) => script.forEach(player.handleEngagementEvent)
  return {
    ...player,
    clips,
    send,
    rows: () => player.activity.value.map(({ reason, count }) => reason || count),
    /** Every clip ends at once. Answers all that was heard so far. */
    hear(script: Script = []): string {
      for (const step of [...script, 0]) {
        while (player.queueState.value.playing) clips.at(-1)!.onended!()
        if (typeof step === 'number') vi.advanceTimersByTime(step)
        else send(step)
      }
      return clips.map(clip => clip.soundId).join('')
    },
  }
}

const follow = (username?: string) => event('follow', {}, username)

// biome-ignore format: a table
test.each<[string, object[], Script, heard: string, rows: (string | number)[]]>([
  ['a streak sounds once at its end', [band(0, null)], [...steps(1, 2, 3), gift(3)], 'a', [1]],
  ['or with each gift, skipped steps too', [each()], [...steps(1, 2, 5), gift(5)], 'aaaaa', [1, 1, 3]],
  ['the cap is told once', [each({ maxPlaysPerCombo: 3 })], [...steps(2, 5, 6), gift(6)], 'aaa', [2, 'combo_cap', 1]],
  ['an older step that comes again restarts nothing', [each()], steps(1, 2, 3, 2, 4), 'aaaa', [1, 1, 1, 1]],
  ['a smaller count that is new does', [each()], steps(5, 3, 5), 'aaaaaaaa', [5, 3]],
  ['two single gifts both count', [each()], [gift(1), gift(1)], 'aa', [1, 1]],
  ['a combo ends after 30 s', [each()], [...steps(2), 30_001, gift(2)], 'aaaa', [2, 2]],
  ['but not while it grows', [each()], [...steps(1), 20_000, ...steps(2), 20_000, ...steps(3)], 'aaa', [1, 1, 1]],
  ['a combo sounds whole or not at all', [each({ globalCooldownSec: 10 })], [...steps(1, 2), gift(2), 5000, ...steps(1), 6000, gift(4)], 'aa', [1, 1, 'cooldown_global']],
  ['a named gift goes first and has no stand-in', [band(0, null), rule({ kind: 'gift', giftName: "lion's  MANE" }, { viewerCooldownSec: 5 }, 'b')], [gift(1, true, 1, 'Lion’s Mane'), gift(1, true, 1, 'Lions Mane')], 'b', [1, 'cooldown_viewer']],
  ['the highest, narrowest band wins', [band(0, null), band(100, null, 'b'), band(100, 500, 'c')], [200, 501, 99, 0].map(coins => gift(1, true, coins)), 'cba', [1, 1, 1, 'no_match']],
  ['coins of the whole combo', [rule({ kind: 'any_gift', coinsMin: 100, valueMode: 'total' })], [gift(99), gift(100)], 'a', ['no_match', 1]],
  ['no gift rule, no row', [rule({ kind: 'follow' })], [gift(1)], '', []],
  ['every follow rule plays, a repeat none', [rule({ kind: 'follow' }), rule({ kind: 'follow' }, {}, 'b')], [follow(), 1000, follow(), 1000, follow(), 1500, follow()], 'abab', [1, 1, 1, 1]],
  ['a cooldown is by viewer, and spares the nameless', [rule({ kind: 'follow' }, { viewerCooldownSec: 10 })], [follow(), follow('Bo'), follow(''), follow(''), 9999, follow(), 1, follow('Bo')], 'aaaaa', [1, 1, 1, 1, 'cooldown_viewer', 1]],
  ['only named viewers', [rule({ kind: 'share', usernames: 'anna' })], [event('share', {}, 'Bo'), event('share')], 'a', [1]],
  ['milestones', [rule({ kind: 'like', likeMode: 'milestone', likeThreshold: 100 })], likes(50, 120, 130, 350), 'aa', [1, 1]],
  ['bursts', [rule({ kind: 'like', likeThreshold: 50 })], [49, 50].map(count => event('like', { count, total: 999 })), 'a', [1]],
  ['levels', [rule({ kind: 'fan_level_up', minLevel: 10, maxLevel: 12 })], [...[9, 12, 13].map(level => event('fanLevelUp', { level })), event('gifterLevelUp', { level: 11 })], 'a', [1]],
  ['boxes', [rule({ kind: 'treasure_chest' })], [0, 20].map(diamondCount => event('treasureChest', { diamondCount })), 'a', [1]],
  ['battles', [rule({ kind: 'battle_win' }), rule({ kind: 'battle_lose' }, {}, 'b'), rule({ kind: 'battle_start' }, {}, 'c')], [event('battleStart'), event('battleEnd', { outcome: 'lose' })], 'cb', [1, 1]],
  ['tests play, history does not', [rule({ kind: 'join' })], [event('join', { history: true }), event('join', { isTest: true })], 'a', [1]],
  ['a sound that the library lacks', [rule({ kind: 'follow' }, {}, 'gone')], [follow()], '', []],
  ['no more than 200 rows are kept', [rule({ kind: 'pinned_comment' })], Array(201).fill(event('pinnedComment')), 'a'.repeat(201), Array(200).fill(1)],
  ['one plays and 25 wait', [each()], [gift(30)], 'a'.repeat(26), ['queue_full', 26]],
])('%s', (_name, rules, script, heard, rows) => {
  const alerts = start(rules)
  expect(alerts.hear(script)).toBe(heard)
  expect(alerts.rows()).toEqual(rows)
})

/** What each kind of alert is for, done by Anna. */
const SAMPLES: Record<AvailableKind, EngagementEvent> = {
  gift: gift(1),
  any_gift: gift(1),
  follow: follow(),
  share: event('share'),
  subscribe: event('subscribe'),
  join: event('join'),
  like: event('like', { count: 1 }),
  gifter_level_up: event('gifterLevelUp', { level: 1 }),
  fan_level_up: event('fanLevelUp', { level: 1 }),
  battle_start: event('battleStart'),
  battle_win: event('battleEnd', { outcome: 'win' }),
  battle_lose: event('battleEnd', { outcome: 'lose' }),
  pinned_comment: event('pinnedComment'),
  treasure_chest: event('treasureChest', { diamondCount: 1 }),
}
test.each(Object.entries(SAMPLES))('an alert for "%s" plays', (kind, sample) => {
  const trigger = { kind, giftName: 'Rose', likeThreshold: 1, usernames: 'anna' }
  expect(start([rule(trigger)]).hear([sample])).toBe('a')
})

test('chance picks among equal gift rules, where a copy counts once', () => {
  const rules = [band(0, null), band(0, null), band(0, null), band(0, null, 'b')]
  expect([0.49, 0.5].map(random => start(rules, {}, random).hear([gift(1)]))).toEqual(['a', 'b'])
})

test('a play that the queue refuses starts no cooldown, old or new', () => {
  const alerts = start([each(), rule({ kind: 'follow' }, { viewerCooldownSec: 60 }, 'b')], {
    follow: { enabled: true, soundId: 'c' },
  })
  alerts.send(gift(26), follow())
  expect(alerts.hear([2000, follow()])).toMatch(/^a+cb$/)
})

test('milestones of the next stream sound too', () => {
  const rules = [rule({ kind: 'like', likeMode: 'milestone', likeThreshold: 100 })]
  const alerts = start(rules, { likes: { enabled: true, soundId: 'b', threshold: 100 } })
  expect(alerts.hear(likes(350, 360, 5, 110))).toBe('baba')
})

test('milestones begin again with a new session or another amount, not with any save', () => {
  const every = (likeThreshold: number) => [rule({ kind: 'like', likeMode: 'milestone', likeThreshold })]
  const old = (threshold: number) => ({ likes: { enabled: true, soundId: 'b', threshold } })
  const alerts = start(every(100), old(100))
  alerts.hear(likes(350))
  alerts.applySettings(settingsOf(every(100), old(100)))
  expect(alerts.hear(likes(360))).toBe('ba')
  alerts.resetSession()
  expect(alerts.hear(likes(360))).toBe('baba')
  alerts.applySettings(settingsOf(every(200), old(200)))
  expect(alerts.hear(likes(360))).toBe('bababa')
})

test('edits reach the clip that plays and those that wait', () => {
  const share = rule({ kind: 'share' }, {}, 'b')
  const alerts = start([each(), share])
  alerts.send(gift(3), event('share'))
  alerts.applySettings(settingsOf([{ ...each(), sound: { soundId: 'a', volume: 30 } }, share]))
  expect(alerts.clips).toMatchObject([{ volume: 0.3, stopped: false }])
  alerts.applySettings(settingsOf([{ ...each(), sound: { soundId: 'c' } }, share]))
  expect(alerts.clips).toMatchObject([{ stopped: true }, { soundId: 'b', stopped: false }])
  expect(alerts.queueState.value).toEqual({ playing: true, pending: 0 })
  // Of the three gifts, one was heard.
  expect(alerts.rows()).toEqual([1, 1, 'unavailable', 'unavailable'])
})

test('a clip may be long, but not wait 15 s for data; one that fails does not stand as played', () => {
  const { send, clips, rows } = start([each()])
  send(gift(3))
  clips[0]!.onplaying!()
  vi.advanceTimersByTime(60_000)
  clips[0]!.onwaiting!()
  vi.advanceTimersByTime(14_999)
  clips[0]!.onwaiting!()
  expect(clips).toHaveLength(1)
  vi.advanceTimersByTime(1)
  expect(clips).toHaveLength(2)
  clips[0]!.onerror!()
  expect(clips).toMatchObject([{ stopped: true }, { stopped: false }])
  expect(rows()).toEqual([2, 'unavailable'])
})

const EVENT_SOUNDS = {
  follow: { enabled: true, soundId: 'c', volume: 40 },
  anyGift: { enabled: true, soundId: 'a', threshold: 100, maxThreshold: 500 },
  heartMe: { enabled: true, soundId: 'b', giftId: 'heart me' },
  galaxy: { enabled: true, soundId: 'b' },
  likes: { enabled: true, soundId: 'a', threshold: 2_000_000 },
}

test('Event Sounds play without a row, and only by their rules once brought over', () => {
  const script = [
    follow(),
    599_000,
    follow(),
    gift(1, false, 300),
    gift(1, true, 600),
    gift(1, true, 150, 'Heart Me'),
  ]
  const old = start([], EVENT_SOUNDS)
  expect(old.hear(script)).toBe('cab')
  expect(old.rows()).toEqual([])

  const { rules, soundEvents } = buildLegacyImport(settingsOf([], EVENT_SOUNDS), {})
  expect(rules.map(({ id }) => id)).toEqual(['legacy-follow', 'legacy-anyGift', 'legacy-heartMe'])
  expect(legacyImportable(settingsOf(rules, soundEvents.events))).toEqual([])
  const moved = start(rules, soundEvents.events)
  expect(moved.hear([...script, ...likes(2_000_000)])).toBe('cba')
  expect(moved.clips[0]!.volume).toBe(0.4)
})
