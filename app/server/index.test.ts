import { once } from 'node:events'
import { createServer } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { normalizeTrigger } from '#contracts/trigger-rules.ts'
import { settings } from '#core/settings/store.ts'
import { call } from '#test/http-call.ts'
import { STREAMER_WITH_KEY } from '#test/live-room/join.ts'
import { startLiveRoom } from '#test/live-room/room.ts'
import { createDataRoot, findFreePort, startApplication, startProgram } from '#test/programs.ts'
import { start } from './index.ts'

test('it says where everything answers, at the ports in use', async () => {
  const port = await findFreePort()
  const eventPort = await findFreePort()
  const dataRoot = createDataRoot({ port, eventApi: { enabled: true, port: eventPort } })
  const application = await startApplication({ port, dataRoot })

  expect((await call(port, '/engagement/state')).body).toMatchObject({ counters: { likes: 0 } })
  expect((await call(port, '/catalog/tiktok-gifts/meta')).body).toMatchObject({ total: 5 })
  await expect
    .poll(() =>
      application
        .log()
        .match(/\w+:\/\/\S+/g)
        ?.sort(),
    )
    .toEqual([
      `http://127.0.0.1:${port}`,
      `http://zintra.localhost:${port}/chat-feed`,
      `ws://127.0.0.1:${eventPort}/`,
    ])
})

test('it joins the live room by itself, and again when the line goes dead', async () => {
  const room = await startLiveRoom()
  onTestFinished(room.close)
  const { port } = await startApplication({ settings: STREAMER_WITH_KEY })
  const state = async () => (await call(port, '/engagement/state')).body

  for (const coins of [5, 10]) {
    await expect
      .poll(() => room.platform.requests.filter(({ path }) => path === '/push').length)
      .toBe(coins / 5)
    room.gift('anna', { coins: 5 })
    await expect.poll(state).toMatchObject({ counters: { coins } })
    room.drop()
  }
})

test.each(['127.0.0.1', '::1'])(
  'it ends with a reason when another program has the port of %s',
  async address => {
    const holder = createServer().listen(0, address)
    await once(holder, 'listening')
    const { port } = holder.address() as { port: number }
    const dataRoot = createDataRoot({ port, eventApi: { enabled: false } })
    const application = startProgram('app/server/index.ts', dataRoot)

    expect(await once(application.child, 'close')).toEqual([1, null])
    const reason = `listen EADDRINUSE: address already in use ${address}:${port}`
    expect(application.log()).toBe(`[DORVANE] Failed to start: ${reason}\n`)
    holder.close()
  },
)

test('after a reset of the session the next activity of every viewer is a first one', async () => {
  settings.updateSettings({ port: await findFreePort(), eventApi: { enabled: false } })
  const { engines, port } = await start()
  const { matchTrigger } = engines.matcher
  const rule = normalizeTrigger({ event: 'first' }).trigger!
  const user = { id: '1', username: 'anna', displayName: 'Anna', platform: 'tiktok' } as const
  const isFirst = (id: string) => matchTrigger(rule, { type: 'follow', payload: { id, user } }).matched

  expect([isFirst('one'), isFirst('two')]).toEqual([true, false])
  await call(port, '/engagement/reset', { method: 'POST' })
  expect(isFirst('three')).toBe(true)
})
