/*
 * Runs the connection history and the activity ledger against real files in a temporary folder, on
 * a clock that moves when a test changes `time`. Each test gets its own folder, and calls `flush`
 * itself when it needs the disk. Several stores opened on the same folder, one after the other,
 * play successive starts of the app. What was kept is judged from snapshots and from the file
 * itself.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createLedger } from './activity-ledger.ts'
import { createHistory } from './connection-history.ts'
import { formatHistory } from './format-history.ts'

const DAY = 86_400_000
const OTHER_RUN = '00000000-0000-4000-8000-000000000000'

let root: string
let time: number
/**
 * The clocks are closures over `time`, so a new value counts at once for stores that exist
 * already. The monotonic one has a fraction, as a real one does.
 */
const run = { wallNow: () => time, monotonicNow: () => time + 0.25, timer: false, appVersion: '1.0.0' }

beforeEach(() => {
  // Ten seconds before midnight in UTC, so that the ledger test can cross into the next day with
  // small steps.
  time = Date.parse('2026-03-05T23:59:50Z')
  root = mkdtempSync(join(tmpdir(), 'zintra-diagnostics-'))
  // Some tests put a file here before any store has had a chance to create the folder.
  mkdirSync(join(root, 'diagnostics'))
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => rmSync(root, { recursive: true })
})

function configured<Store extends { configure(root: string): void }>(store: Store): Store {
  store.configure(root)
  return store
}

describe('the history', () => {
  const path = () => join(root, 'diagnostics', 'tiktok-connection-history.json')

  test('gives time to the state that it was spent in, and a freeze to none', () => {
    // The 9000 ms before the first attempt show up in no metric. From the attempt to the open
    // socket 1500 ms count as not connected, then 4000 as connected. The last 20,000 pass without
    // a call and count as unknown, with one clock gap. The last event is 4000 + 20,000 = 24,000 ms
    // old.
    const history = createHistory(run)
    time += 9000
    history.record('attempt')
    time += 1500
    history.record('socket_open', { stage: 'event_socket' })
    history.event()
    time += 4000
    // Called for its effect: it settles the 4000 ms so far as connected. Without it they would run
    // into the 20,000 that follow.
    history.snapshot()
    time += 20_000
    const { metrics, records } = history.snapshot()
    expect(metrics).toEqual({
      connectedMs: 4000,
      notConnectedMs: 1500,
      unknownMs: 20_000,
      clockGaps: 1,
      attempts: 1,
      events: 1,
      lastEventAgeMs: 24_000,
    })
    expect(records[1]).toMatchObject({ sequence: 2, attempt: 1, elapsedMs: 1500 })
  })

  test('carries an earlier run into the next, even one that flushes before it has loaded', async () => {
    const first = configured(createHistory(run))
    first.setTransport('managed')
    // The code may be kept and comes back as `transport=EPIPE`, but the message must not reach the
    // file.
    first.record('failure', { error: { code: 'EPIPE', message: 'SECRET' } })
    first.record('retry', { code: 'ws_timeout', delayMs: 3000 })
    await first.flush()
    const second = configured(createHistory(run))
    second.record('attempt')
    // Nobody has awaited `ready` here. A save that ran before the load would overwrite the first
    // run's two records, and the third store would not find 3.
    await Promise.all([second.flush(), second.flush()])
    const third = configured(createHistory(run))
    await third.ready()

    const snapshot = third.snapshot()
    expect(snapshot).toMatchObject({ restoredRecords: 3, storageFailures: 0, previousRuns: { length: 2 } })
    const start = `${time} app=1.0.0 connector=unknown attempt=0`
    // The last three lines are the failure, the retry and the second run's attempt, and the slice
    // leaves that attempt out. `attempt=0` stands there because the first run recorded none.
    expect(formatHistory(snapshot).slice(-3, -1)).toEqual([
      `${start} failure stage=unobserved transport=managed code=unobserved elapsedMs=0 scheduledDelayMs=unobserved reason=unobserved http=unobserved transport=EPIPE providerCooldownMs=unobserved`,
      `${start} retry stage=unobserved transport=managed code=ws_timeout elapsedMs=0 scheduledDelayMs=3000`,
    ])
    expect(readFileSync(path(), 'utf8')).not.toContain('SECRET')
    // Windows has no such permission bits. The mask strips the file type from the mode.
    if (process.platform !== 'win32') expect(statSync(path()).mode & 0o777).toBe(0o600)
  })

  test('keeps the newest 2000 records of the last week', async () => {
    const at = (at: number) => ({ event: 'retry', at })
    // More sound records than fit, then three that must go: one older than a week, one 61 seconds
    // ahead of the clock and one with an unknown event.
    const records = [...Array(2500).fill(at(time)), at(time - 8 * DAY), at(time + 61_000), { event: 'other' }]
    writeFileSync(path(), JSON.stringify({ schemaVersion: 1, records, dropped: 10 }))
    const history = configured(createHistory(run))
    await history.ready()
    for (let count = 0; count < 5; count++) history.record('attempt')
    expect(history.snapshot()).toMatchObject({ records: { length: 2000 }, dropped: 14 })
  })

  test('keeps the show through a day of waiting, of which the first and the latest look remain', () => {
    const history = createHistory(run)
    const look = () => {
      history.record('attempt')
      history.record('failure', { stage: 'connector_connect' })
      history.record('retry', { code: 'not_live', delayMs: 3000 })
    }
    history.record('attempt')
    history.record('socket_open')
    history.record('stream_end')
    history.record('retry', { code: 'stream_ended' })
    // Three records a look make 15,000, far more than the 2000 that are kept, so without thinning
    // them the show would be pushed out.
    for (let count = 0; count < 5000; count++) look()
    history.record('attempt')
    history.record('retry', { code: 'ws_timeout' })
    look()
    const { records, metrics } = history.snapshot()
    expect(records.map(({ event, attempt }) => `${event} ${attempt}`)).toEqual([
      ...['attempt 1', 'socket_open 1', 'stream_end 1', 'retry 1'],
      ...['attempt 2', 'failure 2', 'retry 2', 'attempt 5001', 'failure 5001', 'retry 5001'],
      ...['attempt 5002', 'retry 5002', 'attempt 5003', 'failure 5003', 'retry 5003'],
    ])
    // Thinning the records leaves the count alone: 1 for the show, 5000 looks, 1 that timed out
    // and 1 last look.
    expect(metrics.attempts).toBe(5003)
  })

  test.each([
    ['cut off', '{"schemaVersion":1,"rec'],
    ['of another version', '{"schemaVersion":2,"records":[]}'],
    ['too large', `{"schemaVersion":1,"records":[]}${' '.repeat(6 * 1024 * 1024)}`],
  ])('counts a file that is %s, and replaces it', async (_name, text) => {
    writeFileSync(path(), text)
    await configured(createHistory(run)).flush()
    expect(JSON.parse(readFileSync(path(), 'utf8'))).toMatchObject({ storageFailures: 1, restartGap: false })
  })

  test('lets neither a refusing disk nor an observer reach the connection', async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    // A folder in the place of the temporary file makes the write fail.
    mkdirSync(`${path()}.tmp`)
    const history = configured(createHistory(run))
    const next = vi.fn()
    // Parsing an empty text throws, and the observer after this one must still be called.
    history.subscribe(() => JSON.parse(''))
    history.subscribe(next)
    history.record('retry', { code: 'not_live' })
    await history.flush()
    expect(next).toHaveBeenCalledExactlyOnceWith('retry', { code: 'not_live' })
    expect(history.snapshot().storageFailures).toBe(1)
  })
})

describe('the ledger', () => {
  const path = () => join(root, 'diagnostics', 'tiktok-activity-outbox.json')
  const onDisk = () => JSON.parse(readFileSync(path(), 'utf8'))

  test('counts each failure once, and splits time at midnight', async () => {
    const ledger = configured(createLedger(run))
    // A failure and the retry after it count once, under the retry's code: `ws_timeout`. The bare
    // retry counts as `unknown`. Of the two failures in a row the later one stands,
    // `identity_pending`. Comparing the JSON text also fixes the order of the keys.
    ledger.record('failure', { code: 'disconnected' })
    ledger.record('retry', { code: 'ws_timeout' })
    ledger.record('retry')
    ledger.record('failure', { code: 'ws_rejected' })
    ledger.record('failure', { code: 'identity_pending' })
    ledger.record('attempt')
    time += 5000
    ledger.record('socket_open')
    // From 23:59:55 to 00:00:05, so each day gets 5000 ms of connected time.
    time += 10_000
    await ledger.flush()
    const [before, after] = onDisk().segments
    expect(JSON.stringify(before.failuresByCode)).toBe('{"identity_pending":1,"unknown":1,"ws_timeout":1}')
    expect(before).toMatchObject({ day: '2026-03-05', attempts: 1, notConnectedMs: 5000, connectedMs: 5000 })
    expect(after).toMatchObject({ day: '2026-03-06', attempts: 0, connectedMs: 5000 })

    time += 1000
    await ledger.flush()
    // Only the segment of the new day has changed since the first flush, so it alone moves to
    // revision 2. Revision 3 doesn't exist yet and can't be acknowledged.
    expect(ledger.pending().map(({ revision }) => revision)).toEqual([1, 2])
    expect(await ledger.acknowledge(after.runId, after.day, 3)).toBe(false)
    expect(await ledger.acknowledge(after.runId, after.day, 2)).toBe(true)
    expect(onDisk().segments[1]).toMatchObject({ revision: 2, sentRevision: 2 })
  })

  test('keeps of other runs what is sound, recent and unsent, and counts the rest', async () => {
    // Two full days of time in a single day: both parts are scaled down to half a day.
    const sound = { runId: OTHER_RUN, day: '2026-03-04', revision: 1, connectedMs: DAY, unknownMs: DAY }
    const flaws = [
      { revision: 0 },
      { day: '2026-3-04' },
      { day: '2026-03-07' },
      { day: '2026-02-25' },
      { sentRevision: 9 },
    ]
    // Of 75 segments 64 stay. Six of the 70 sound ones exceed the capacity, three flaws are
    // invalid and one is expired. The one whose `sentRevision` is past its revision has nothing
    // left to send and counts as no loss.
    const segments = [...Array(70).fill(sound), ...flaws.map(flaw => ({ ...sound, ...flaw }))]
    writeFileSync(path(), JSON.stringify({ schemaVersion: 1, segments, loss: { corrupt: 2 } }))
    await configured(createLedger(run)).flush()
    expect(onDisk()).toMatchObject({
      segments: { length: 64, 0: { connectedMs: DAY / 2, unknownMs: DAY / 2 } },
      loss: { invalid: 3, expired: 1, droppedCapacity: 6, corrupt: 2 },
    })
  })

  test('switched off, it deletes its file within half a minute and comes back empty', async () => {
    let isOn = true
    const ledger = configured(createLedger({ ...run, isEnabled: () => isOn }))
    ledger.record('attempt')
    await ledger.flush()
    expect(existsSync(path())).toBe(true)
    isOn = false
    time += 30_000
    await ledger.flush()
    expect(existsSync(path())).toBe(false)
    // Recorded while the switch is off, so it must not turn up once the switch is on again.
    ledger.record('attempt')
    isOn = true
    time += 30_000
    await ledger.flush()
    expect(onDisk().segments).toEqual([])
  })
})
