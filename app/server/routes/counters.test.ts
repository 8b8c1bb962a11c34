import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { call } from '#test/http-call.ts'
import { startApplication, stop } from '#test/programs.ts'

test('each route changes its tally, and only for JSON from this machine', async () => {
  const { port } = await startApplication()
  const post = (path: string, body: unknown = {}, headers = {}) => call(port, path, { body, headers })
  for (const [path, body, state] of [
    ['/counter/add', { delta: 2000 }, { value: 1000, lastDelta: 1000 }],
    ['/counter/set', [], { value: 1000, seq: 2 }],
    ['/counter/reset', {}, { value: 0 }],
    ['/counter/set', { value: '-42' }, { value: -42 }],
    ['/winloss/win', {}, { wins: 1 }],
    ['/winloss/loss', {}, { losses: 1 }],
    ['/winloss/undo', {}, { wins: 1, losses: 0 }],
    ['/winloss/reset', {}, { total: 0 }],
  ] as const) {
    expect((await post(path, body)).body).toMatchObject({ status: 'ok', state })
  }

  const asText = await post('/counter/reset', {}, { 'content-type': 'text/plain' })
  expect(asText).toEqual({ status: 415, body: { error: 'JSON required' } })
  expect((await post('/counter/reset', {}, { origin: 'https://example.com' })).status).toBe(403)
  expect((await call(port, '/counter/shortcuts', { localAddress: '127.0.0.2' })).status).toBe(403)
  expect((await call(port, '/counter-state')).body.value).toBe(-42)
})

test('a kill amid changes keeps what was written, and a quit keeps all', async () => {
  const killed = await startApplication()
  const { port, dataRoot } = killed
  const file = join(dataRoot, 'data', 'counters.json')
  const written = () => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).counter.value : 0)
  const add = () => call(port, '/counter/add', { body: { delta: 1 } })

  const seen = new Set([0])
  while (seen.size < 4) {
    await add()
    seen.add(written())
  }
  await stop(killed.child)

  const next = await startApplication({ port, dataRoot })
  const { value } = (await add()).body.state
  expect(value).toBeGreaterThan(Math.max(...seen))
  // On Windows only a console can ask a program to quit.
  if (process.platform === 'win32') return
  next.child.kill('SIGTERM')
  await expect.poll(() => next.child.exitCode).toBe(0)
  expect(written()).toBe(value)
})
