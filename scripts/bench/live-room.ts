import { type EventEmitter, once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Server } from 'socket.io'
import { createLiveClient } from '#platforms/tiktok/live-client.ts'
import { startLiveRoom } from '#test/live-room/room.ts'
import type { Figure } from '../bench.ts'
import { createAudience, SLICE_MESSAGES } from './shared/audience.ts'
import { median, openPages, PAGES } from './shared/pages.ts'
import { openShow, type Sent } from './shared/show.ts'

const SMALL_ROOM = 20
const LARGE_ROOM = 20_000
const SLICES = 200

/** `play` answers what the pages were sent and how long it took until all of them had it. */
async function openRoom(viewers: number) {
  const audience = createAudience(viewers)
  const show = await openShow()
  for (const frames of audience.arrive()) await show.play(frames)
  const pages = await show.openCountingPages()

  return {
    async play() {
      const frames = audience.nextSlice()
      const started = performance.now()
      await show.play(frames)
      const { sent } = await pages.received()
      return { frames, sent, took: performance.now() - started }
    },
    close: () => Promise.all([pages.close(), show.close()]),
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
      const share = (decoded: number) => Math.round((payloads.length * decoded) / SLICE_MESSAGES)
      let decoded = 0
      await new Promise<void>(resolve => {
        events.removeAllListeners().on('decodedData', () => {
          for (const payload of payloads.slice(share(decoded), share(++decoded))) io.emit(...payload)
          if (decoded === SLICE_MESSAGES) resolve()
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

/** All three take turns, so that whatever else the machine does slows them alike. */
export default async function measure(): Promise<Figure[]> {
  const smallRoom = await openRoom(SMALL_ROOM)
  const largeRoom = await openRoom(LARGE_ROOM)
  const bare = await openBare()

  const deliveryRatios: number[] = []
  const audienceRatios: number[] = []
  for (let slice = 0; slice < SLICES; slice++) {
    const small = await smallRoom.play()
    const large = await largeRoom.play()
    const started = performance.now()
    await bare.play(large.frames, large.sent)
    deliveryRatios.push((performance.now() - started) / large.took)
    audienceRatios.push(large.took / small.took)
  }

  await Promise.all([smallRoom.close(), largeRoom.close(), bare.close()])
  return [
    {
      value: median(deliveryRatios),
      unit: `× the events a second that the client's decoding and a bare broadcast bring from the push socket to ${PAGES} pages, with every feature on`,
      atLeast: 0.7,
    },
    {
      value: median(audienceRatios),
      unit: `× the time for an event when ${LARGE_ROOM} viewers take part instead of ${SMALL_ROOM}`,
      atMost: 1.2,
    },
  ]
}
