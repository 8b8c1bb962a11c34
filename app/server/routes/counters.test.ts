import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { call } from '#test/http-call.ts'
import { createDataRoot, findFreePort, startApplication, stop } from '#test/programs.ts'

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

test('no count that was answered is lost in a kill, and a quit keeps the rest', async () => {
  const port = await findFreePort()
  const dataRoot = createDataRoot({ port, eventApi: { enabled: false } })
  const add = async () => (await call(port, '/counter/add', { body: { delta: 1 } })).body.state.value
  let answered = 0
  for (let run = 0; run < 3; run++) {
    const { child } = await startApplication({ port, dataRoot })
    await add()
    answered = await add()
    await stop(child)
  }

  const { child } = await startApplication({ port, dataRoot })
  expect((await call(port, '/counter-state')).body.value).toBe(answered)
  // On Windows only a console can ask a program to quit.
  if (process.platform === 'win32') return
  const adding = Promise.allSettled([add(), add(), add()])
  await expect.poll(async () => (await call(port, '/counter-state')).body.value).toBe(answered + 3)
  child.kill('SIGTERM')
  await adding
  await expect.poll(() => child.exitCode).toBe(0)
  const stored = JSON.parse(readFileSync(join(dataRoot, 'data', 'counters.json'), 'utf8'))
  expect(stored.counter.value).toBe(answered + 3)
})

test('a count that the disk refuses is shown, and answered with the reason until it is saved', async () => {
  const { port, dataRoot } = await startApplication()
  const add = () => call(port, '/counter/add', { body: { delta: 1 } })
  expect((await call(port, '/counter-state')).body.value).toBe(0)
  const path = join(dataRoot, 'data', 'counters.json')
  mkdirSync(path)
  const refused = { error: expect.stringContaining('could not be saved'), state: { value: 1 } }
  expect(await add()).toMatchObject({ status: 507, body: refused })
  rmSync(path, { recursive: true })
  await expect.poll(async () => (await add()).status).toBe(200)
})
