import { expect, it } from 'vitest'
import { call } from '#test/http-call.ts'
import { startLocalServer } from '#test/local-server.ts'
import { createManualClock } from '#test/manual-clock.ts'

const { clock, advance } = createManualClock()
const { port, saveSettings } = await startLocalServer(clock)
const post = async (path: string, body = {}) => (await call(port, `/boss/${path}`, { body })).body
const command = (text: string) => post('command', { command: text })

it.each(['/bossbattle  start', '/bossbattle skip', '!boss start', undefined])('refuses %s', async command => {
  expect(await call(port, '/boss/command', { body: { command } })).toMatchObject({
    status: 400,
    body: { status: 'error', reason: 'invalid-command' },
  })
})

it('starts, stops and tests the boss, and says why not', async () => {
  expect(await command('/bossbattle stop')).toMatchObject({ status: 'ignored', reason: 'not-running' })
  expect(await command(' /BossBattle START ')).toMatchObject({ status: 'ok', action: 'start' })
  expect(await command('/bossbattle start')).toMatchObject({ status: 'ignored', reason: 'already-running' })
  advance(5000)
  expect(await post('test-hit')).toMatchObject({ state: { contributors: [{ userId: 'crowd', hits: 1 }] } })
  expect(await post('test-gift')).toMatchObject({ state: { multiplier: { coinsTotal: 25 } } })

  await saveSettings({ bossOverlay: { commands: { start: { allowedRoles: [] } } } })
  expect(await command('/bossbattle start')).toMatchObject({ status: 'ignored', reason: 'no-result' })

  await saveSettings({ bossOverlay: { enabled: false, commands: { start: { allowedRoles: ['mods'] } } } })
  expect((await call(port, '/boss-status')).body).toMatchObject({ boss: { presentation: 'outro' } })
  for (const answer of [
    await post('test-hit'),
    await post('test-gift'),
    await command('/bossbattle start'),
  ]) {
    expect(answer).toMatchObject({ status: 'ignored', reason: 'disabled' })
  }
})
