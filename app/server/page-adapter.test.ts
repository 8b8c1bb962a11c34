import { once } from 'node:events'
import type { Server } from 'socket.io'
import { io } from 'socket.io-client'
import { expect, onTestFinished, test } from 'vitest'
import { startLocalServer } from '#test/local-server.ts'
import { MAX_WAITING_BYTES } from './listeners.ts'

const server = await startLocalServer()
const pages = server.io as unknown as Server

function openPage(transport: 'websocket' | 'polling') {
  const page = io(`http://127.0.0.1:${server.port}`, { transports: [transport], forceNew: true })
  onTestFinished(() => void page.disconnect())
  const heard: unknown[][] = []
  page.onAny((...message) => heard.push(message))
  return { heard, connected: new Promise<void>(resolve => page.once('connect', resolve)) }
}

test('what is broadcast in one turn reaches every page whole and in order, however long it is', async () => {
  const opened = (['websocket', 'polling'] as const).map(openPage)
  await Promise.all(opened.map(page => page.connected))
  const frameLengths = [125, 126, 65_535, 65_536]
  const sent: unknown[][] = frameLengths.map(length => ['told', 'x'.repeat(length - '42["told",""]'.length)])
  sent.push(['told', { text: 'Zoë 🦊' }], ['told'])
  for (const message of sent) pages.emit(...(message as [string]))
  for (const { heard } of opened) {
    await expect.poll(() => heard.filter(([event]) => event === 'told')).toEqual(sent)
  }
})

test('a page that reads along stays connected, however much it has been told in all', async () => {
  const { heard, connected } = openPage('websocket')
  await connected
  const clip = 'x'.repeat(MAX_WAITING_BYTES / 4)
  for (let sent = 1; sent <= 6; sent++) {
    pages.emit('told', clip)
    await expect.poll(() => heard.filter(([event]) => event === 'told').length).toBe(sent)
  }
})

test('a page is greeted after what came before it, and told nothing ahead of its turn', async () => {
  const first = openPage('websocket')
  await first.connected
  pages.use((_socket, next) => {
    pages.emit('before')
    next()
  })
  const joining = once(pages, 'connection')
  const second = openPage('websocket')
  const [socket] = await joining
  pages.emit('told', 'all')
  socket.emit('told', 'alone')
  await expect.poll(() => second.heard.at(-1)).toEqual(['told', 'alone'])
  const events = second.heard.map(([event]) => event)
  expect([events[0], events.includes('before')]).toEqual(['boss-state', false])
  expect(second.heard.at(-2)).toEqual(['told', 'all'])
  expect(first.heard.slice(-2)).toEqual([['before'], ['told', 'all']])
})
