import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { createTtsEvents } from './tts-events.ts'

function openLog(stored: object) {
  const root = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'events-'))
  const path = join(root, 'diagnostics', 'tts-events.json')
  mkdirSync(join(root, 'diagnostics'))
  writeFileSync(path, JSON.stringify(stored))
  const log = createTtsEvents({ wallNow: () => 7 })
  onTestFinished(log.close)
  log.configure(root)
  return { log, path, onDisk: () => JSON.parse(readFileSync(path, 'utf8')).records }
}

test('an earlier run stays in front, with nothing but known words and numbers', async () => {
  const { log, onDisk } = openLog({
    schemaVersion: 1,
    records: [
      { event: 'other' },
      { at: 1, event: 'synth_fail', engine: 'local', ms: 7_200_000, status: 200.6, text: 'hello' },
    ],
  })
  log.record('synth_ok', { engine: 'kokoro', reason: 'fallback', ms: 12 })
  await log.flush()
  expect(onDisk()).toEqual([
    { at: 1, event: 'synth_fail', engine: null, reason: null, ms: 3_600_000, status: 201 },
    { at: 7, event: 'synth_ok', engine: 'kokoro', reason: 'fallback', ms: 12, status: null },
  ])
})

test('the newest 300 replace a foreign file, also after a write has failed', async () => {
  const { log, path, onDisk } = openLog({ schemaVersion: 2, records: [{ event: 'start' }] })
  for (let ms = 0; ms <= 300; ms++) log.record('synth_ok', { ms })
  mkdirSync(`${path}.tmp`)
  await log.flush()
  expect(log.snapshot().storageFailures).toBe(1)

  rmSync(`${path}.tmp`, { recursive: true })
  await log.flush()
  expect(onDisk()).toHaveLength(300)
  expect([onDisk()[0].ms, onDisk()[299].ms]).toEqual([1, 300])
})
