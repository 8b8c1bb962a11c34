/*
 * Finds the marked window among those the window manager lists, withdraws it, and maps it again
 * off screen as one the manager doesn't handle. The order matters: the manager is given time to
 * drop the window before its attributes change and it reappears. One connection serves the whole
 * call and is closed however the call ends.
 */
import { createRequire } from 'node:module'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import { OFF_SCREEN } from '../browser/screen.ts'

/** The library brings no types. A callback that answers true has dealt with its error. */
type Callback<Value> = (error: Error | null, value: Value) => boolean
interface Client {
  InternAtom(onlyIfExists: boolean, name: string, done: Callback<number>): void
  GetProperty(
    remove: 0,
    window: number,
    name: number,
    type: 0,
    offset: 0,
    length: number,
    done: Callback<{ data: Buffer }>,
  ): void
  UnmapWindow(window: number): void
  SendEvent(to: number, propagate: 0, mask: number, event: Buffer): void
  ChangeWindowAttributes(window: number, attributes: { overrideRedirect: 1 }): void
  MoveWindow(window: number, x: number, y: number): void
  MapWindow(window: number): void
  sync(): Promise<void>
  terminate(): void
  on(name: 'error', listener: () => void): void
}

const LOOKS = 100
const LOOK_EVERY_MS = 30
const UNMAP_NOTIFY = 18
/** SubstructureRedirect and SubstructureNotify: what a window manager listens for. */
const TO_WINDOW_MANAGER = 0x18_0000

/**
 * A failed request gives undefined instead of rejecting, so a window that vanishes midway merely
 * reads as empty.
 */
function ask<Value>(send: (done: Callback<Value>) => void): Promise<Value | undefined> {
  return new Promise(resolve =>
    send((error, value) => {
      resolve(error ? undefined : value)
      return true
    }),
  )
}

/** The window manager lists whatever it manages, so it is asked to let go of the window. */
export async function leaveTaskbar(mark: string, putMark: () => Promise<unknown>): Promise<void> {
  const { client, screen } = await promisify(createRequire(import.meta.url)('x11').createClient)()
  const x: Client = client
  const { root } = screen[0]
  // The window can go at any moment.
  x.on('error', () => {})

  async function read(window: number, property: string): Promise<Buffer> {
    const name = await ask<number>(done => x.InternAtom(false, property, done))
    const value = await ask<{ data: Buffer }>(done => x.GetProperty(0, window, name!, 0, 0, 10_000, done))
    return value?.data ?? Buffer.alloc(0)
  }

  async function listManaged(): Promise<number[]> {
    const list = await read(root, '_NET_CLIENT_LIST')
    // Each window id takes four bytes: a list of 12 bytes gives three ids, read at 0, 4 and 8.
    return Array.from({ length: list.length / 4 }, (_, index) => list.readUInt32LE(index * 4))
  }

  async function find(): Promise<number | undefined> {
    await putMark()
    for (const window of await listManaged())
      if ((await read(window, '_NET_WM_NAME')).includes(mark)) return window
    return undefined
  }

  // Looks up to 100 times with 30 ms after each miss, so about three seconds at least before it
  // gives up. Any falsy result counts as a miss.
  async function until<Value>(look: () => Promise<Value | undefined>): Promise<Value | undefined> {
    for (let count = 0; count < LOOKS; count++) {
      const seen = await look()
      if (seen) return seen
      await wait(LOOK_EVERY_MS)
    }
    return undefined
  }

  try {
    // A window manager that follows the desktop conventions sets this property on the root window.
    // Without one there is no list to leave.
    const hasTaskbar = (await read(root, '_NET_SUPPORTING_WM_CHECK')).length > 0
    const window = hasTaskbar && (await until(find))
    if (!window) return
    x.UnmapWindow(window)
    // Said aloud too, because a minimised window is unmapped already.
    const event = Buffer.alloc(32)
    event[0] = UNMAP_NOTIFY
    event.writeUInt32LE(root, 4)
    event.writeUInt32LE(window, 8)
    x.SendEvent(root, 0, TO_WINDOW_MANAGER, event)
    await until(async () => !(await listManaged()).includes(window))
    // Has to precede the mapping, since a window manager may otherwise intercept that and manage
    // the window again.
    x.ChangeWindowAttributes(window, { overrideRedirect: 1 })
    x.MoveWindow(window, OFF_SCREEN, OFF_SCREEN)
    x.MapWindow(window)
    await x.sync()
  } finally {
    x.terminate()
  }
}
