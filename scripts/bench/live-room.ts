import { type EventEmitter, once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { Server } from 'socket.io'
import { createSettingsStore } from '../../app/core/settings/store.ts'
import { createLiveClient } from '../../app/platforms/tiktok/live-client.ts'
import { createEngines } from '../../app/server/engines.ts'
import { createLocalServer } from '../../app/server/local-server.ts'
import { messages, pushFrame } from '../../test/live-room/messages.ts'
import { startLiveRoom } from '../../test/live-room/room.ts'
import type { Figure } from '../bench.ts'
import { median, openPages, PAGES } from './shared/pages.ts'

const VIEWERS = 5000
const SLICES = 200
/** A slice: that many frames of likes and a chat line, and then a gift. */
const FRAMES = 5
const LIKES = 10
const MESSAGES = FRAMES * (LIKES + 1) + 1

type Sent = [event: string, ...payload: unknown[]]

let turn = 0

function nextSlice(): Buffer[] {
  const someone = () => ({ handle: `viewer.${(++turn * 7919) % VIEWERS}`, teamLevel: 4, gifterLevel: 12 })
  const stamp = { createTime: Date.now() }
  const frames = Array.from({ length: FRAMES }, () => [
    ...Array.from({ length: LIKES }, () => messages.like(someone(), 5, turn * 5, stamp)),
    messages.chat(someone(), `Hello ${turn}!`, stamp),
  ])
  return [...frames, [messages.gift(someone(), stamp)]].map(pushFrame)
}

/** The whole application. `play` answers what it has sent to its pages, once all of them have it. */
async function openApplication(folder: string) {
  const room = await startLiveRoom()
  const settings = createSettingsStore({ configDir: folder })
  settings.setProtectedStorage()
  settings.updateSettings({ tiktokUsername: 'anna', tiktokSign: { apiKey: 'bench' } })
  let sent: Sent[] = []
  let onGift = () => {}
  const engines = createEngines({
    settings,
    broadcast(...message) {
      sent.push(message)
      server.broadcast(...message)
      if (message[0] === 'gift-alert') onGift()
    },
    databasePath: join(folder, 'bench.sqlite'),
    fetch: () => Promise.reject(new Error('The benchmark asks nobody.')),
    fetchAvailableGifts: async () => [],
  })
  const server = createLocalServer(engines)
  const port = await server.listen(0)
  engines.tiktok.connect()
  while (!engines.tiktok.getStatus()?.connected) await pause(10)

  let greetings = 1
  engines.greetPage(() => void greetings++)
  const pages = await openPages(port, greetings)
  sent = []

  return {
    async play(frames: Buffer[]): Promise<Sent[]> {
      await new Promise<void>(resolve => {
        onGift = resolve
        frames.forEach(room.sendBytes)
      })
      const slice = sent
      sent = []
      await pages.received(slice.length)
      return slice
    },
    async close(): Promise<void> {
      engines.close()
      await Promise.all([pages.close(), server.close(), room.close()])
    },
  }
}

/** The client as it comes, and for each message that it decodes a share of ready-made payloads. */
async function openBare() {
  const room = await startLiveRoom()
  const abort = new AbortController()
  const client = await createLiveClient('anna', { signal: abort.signal })
  await client.connect()
  const events = client as unknown as EventEmitter
  const http = createServer()
  const io = new Server(http)
  await once(http.listen(0, '127.0.0.1'), 'listening')
  const pages = await openPages((http.address() as AddressInfo).port, 1)

  return {
    async play(frames: Buffer[], payloads: Sent[]): Promise<void> {
      const share = (decoded: number) => Math.round((payloads.length * decoded) / MESSAGES)
      let decoded = 0
      await new Promise<void>(resolve => {
        events.removeAllListeners().on('decodedData', () => {
          for (const payload of payloads.slice(share(decoded), share(++decoded))) io.emit(...payload)
          if (decoded === MESSAGES) resolve()
        })
        frames.forEach(room.sendBytes)
      })
      await pages.received(payloads.length)
    },
    async close(): Promise<void> {
      abort.abort()
      await Promise.all([pages.close(), io.close(), room.close()])
    },
  }
}

/** Both get the same frames and take turns, so that whatever else the machine does slows them alike. */
export default async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'zintra-bench-'))
  const { log } = console
  console.log = () => {} // The application tells of its connection and of every page.
  const application = await openApplication(folder)
  const bare = await openBare()

  const ratios: number[] = []
  for (let slice = 0; slice < SLICES; slice++) {
    const frames = nextSlice()
    const started = performance.now()
    const payloads = await application.play(frames)
    const played = performance.now()
    await bare.play(frames, payloads)
    ratios.push((performance.now() - played) / (played - started))
  }

  await Promise.all([application.close(), bare.close()])
  console.log = log
  rmSync(folder, { recursive: true, force: true })
  return [
    {
      value: median(ratios),
      unit: `× the events a second that the client's decoding and a bare broadcast bring from the push socket to ${PAGES} pages`,
      atLeast: 0.8,
    },
  ]
}
