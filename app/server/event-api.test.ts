import { once } from 'node:events'
import { createServer } from 'node:net'
import { afterEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { createEventApi, type EventApi } from './event-api.ts'

const started: EventApi[] = []
afterEach(() => {
  for (const api of started.splice(0)) api.close()
})

async function startApi(port = 0) {
  const api = createEventApi()
  started.push(api)
  return { api, result: await api.start({ enabled: true, port }) }
}

async function connect(port: number | null) {
  const client = new WebSocket(`ws://127.0.0.1:${port}/any/path`, { origin: 'https://elsewhere.example' })
  const frames: string[] = []
  client.on('message', (data, isBinary) => frames.push(isBinary ? 'binary' : String(data)))
  await once(client, 'open')
  return { client, frames }
}

test('every client gets each event as text, and an event that JSON cannot hold only misses itself', async () => {
  const { api } = await startApi()
  const first = await connect(api.getPort())
  const second = await connect(api.getPort())
  const cycle: Record<string, unknown> = {}
  cycle.self = cycle

  first.client.send('hello')
  api.broadcast('chat', { comment: 'héllo' })
  api.broadcast('gift', cycle)
  api.broadcast('follow')
  await expect.poll(() => [first.frames.length, second.frames.length]).toEqual([2, 2])

  expect(first.frames).toEqual(['{"event":"chat","data":{"comment":"héllo"}}', '{"event":"follow"}'])
  expect(second.frames).toEqual(first.frames)
})

test('a client that sends too much is cut off alone', async () => {
  const { api } = await startApi()
  const loud = await connect(api.getPort())
  const quiet = await connect(api.getPort())

  loud.client.send('x'.repeat(2000))
  const [code] = await once(loud.client, 'close')
  api.broadcast('like', {})

  expect(code).toBe(1009)
  await expect.poll(() => quiet.frames.length).toBe(1)
})

test('a client that stops reading is dropped, and one that reads misses nothing', async () => {
  const { api } = await startApi()
  const stalled = await connect(api.getPort())
  const reading = await connect(api.getPort())
  const events = 60

  stalled.client.pause()
  for (let count = 0; count < events; count++) {
    api.broadcast('chat', 'x'.repeat(500_000))
    await once(reading.client, 'message')
  }
  stalled.client.resume()
  await once(stalled.client, 'close')

  expect(stalled.frames.length).toBeLessThan(events)
  expect(reading.frames).toHaveLength(events)
})

test('a web site that comes again and again, or talks without end, keeps no program out', async () => {
  const { api } = await startApi()
  const loud = await connect(api.getPort())
  for (let count = 0; count < 100; count++) loud.client.send('hello')
  await once(loud.client, 'close')

  const visits = await Promise.allSettled(Array.from({ length: 50 }, () => connect(api.getPort())))
  expect(visits.map(({ status }) => status)).toContain('rejected')
  await once(new WebSocket(`ws://127.0.0.1:${api.getPort()}/`), 'open')
})

test('it stays off when told to or when the port is taken, and starts only once', async () => {
  const holder = createServer().listen(0, '127.0.0.1')
  await once(holder, 'listening')
  const { port } = holder.address() as { port: number }

  const blocked = await startApi(port)
  expect(blocked.result).toEqual({ running: false, reason: 'bind_failed' })
  expect(blocked.api.isRunning()).toBe(false)
  holder.close()
  await once(holder, 'close')

  expect(await blocked.api.start({ enabled: false, port })).toEqual({ running: false, reason: 'disabled' })
  expect(await blocked.api.start({ enabled: true, port })).toEqual({ running: true, port })
  expect(await blocked.api.start({ enabled: true, port: 0 })).toEqual({ running: true, port })
})
