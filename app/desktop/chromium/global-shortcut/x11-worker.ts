import { on } from 'node:events'
import { createRequire } from 'node:module'
import { promisify } from 'node:util'
import { parentPort } from 'node:worker_threads'
import { type Combination, codeOf, type KeyReport, type KeyRequest, reply } from './protocol.ts'

/** The library brings no types. A callback that answers true has dealt with its error. */
type Callback<Value = void> = (error: Error | null, value: Value) => boolean
interface Display {
  min_keycode: number
  max_keycode: number
  screen: [{ root: number }]
  client: {
    GetKeyboardMapping(first: number, count: number, done: Callback<number[][]>): void
    GrabKey(
      window: number,
      own: 0,
      mask: number,
      keycode: number,
      pointer: 1,
      keyboard: 1,
      done: Callback,
    ): void
    UngrabKey(window: number, keycode: number, mask: number): void
    sync(): Promise<void>
    on(name: 'event', listener: (event: KeyEvent) => void): void
    on(name: 'end', listener: () => void): void
  }
}

interface KeyEvent {
  name: string
  keycode: number
  buttons: number
  time: number
}

interface Grab {
  keycode: number
  mask: number
}

const MASK = { shift: 1, capsLock: 2, ctrl: 4, alt: 8, numLock: 16 }
/** To X a lock is a modifier like any other: without these a shortcut would go dead with Num Lock. */
const LOCKS = [0, MASK.capsLock, MASK.numLock, MASK.capsLock | MASK.numLock]
const ASYNCHRONOUS = 1
const KEYSYMS = { character: (key: string) => key.toLowerCase().charCodeAt(0), f1: 0xffbe, num0: 0xffb0 }
/** The usual layouts give F13 to F24 other names or none, but the keys keep their places. */
const F13 = { keysym: KEYSYMS.f1 + 12, keycode: 191 }

const port = parentPort!
const grabs = new Map<number, Grab>()
const releasedAt = new Map<number, number>()

function settled<Value = void>(send: (done: Callback<Value>) => void): Promise<Value> {
  return new Promise((resolve, reject) =>
    send((error, value) => {
      if (error) reject(error)
      else resolve(value)
      return true
    }),
  )
}

function report({ name, keycode, buttons, time }: KeyEvent): void {
  if (name === 'KeyRelease') releasedAt.set(keycode, time)
  if (name !== 'KeyPress') return
  // X repeats a held key as a release and a press in the same instant, which no finger can do.
  const isRepeat = releasedAt.get(keycode) === time
  const mask = buttons & (MASK.shift | MASK.ctrl | MASK.alt)
  for (const [id, grab] of grabs) {
    if (grab.keycode === keycode && grab.mask === mask)
      port.postMessage({ id, time, isRepeat } satisfies KeyReport)
  }
}

async function connect(): Promise<Display> {
  const display: Display = await promisify(createRequire(import.meta.url)('x11').createClient)()
  display.client.on('event', report)
  display.client.on('end', () => process.exit())
  return display
}

async function findKeycode({ client, min_keycode, max_keycode }: Display, key: string) {
  const keysym = codeOf(key, KEYSYMS)
  const count = max_keycode - min_keycode + 1
  const keys = await settled<number[][]>(done => client.GetKeyboardMapping(min_keycode, count, done))
  // The first layout goes before what a key types with AltGr or in another layout.
  const inFirst = keys.findIndex(keysyms => keysyms.slice(0, 2).includes(keysym))
  const place = inFirst >= 0 ? inFirst : keys.findIndex(keysyms => keysyms.includes(keysym))
  if (place >= 0) return min_keycode + place
  return keysym >= F13.keysym ? F13.keycode + keysym - F13.keysym : undefined
}

async function release({ client, screen }: Display, id: number): Promise<boolean> {
  const grab = grabs.get(id)
  grabs.delete(id)
  if (grab) for (const lock of LOCKS) client.UngrabKey(screen[0].root, grab.keycode, grab.mask | lock)
  await client.sync()
  return true
}

async function take(display: Display, id: number, { ctrl, alt, shift, key }: Combination): Promise<boolean> {
  const keycode = await findKeycode(display, key)
  if (keycode === undefined) return false
  const mask = (ctrl ? MASK.ctrl : 0) | (alt ? MASK.alt : 0) | (shift ? MASK.shift : 0)
  const { client, screen } = display
  grabs.set(id, { keycode, mask })
  const variants = await Promise.allSettled(
    LOCKS.map(lock =>
      settled(done =>
        client.GrabKey(screen[0].root, 0, mask | lock, keycode, ASYNCHRONOUS, ASYNCHRONOUS, done),
      ),
    ),
  )
  if (variants.every(({ status }) => status === 'fulfilled')) return true
  await release(display, id)
  return false
}

const display = await connect().catch(error => {
  console.warn(`[shortcuts] The screen's keys are out of reach: ${error.message}`)
})
for await (const [request] of on(port, 'message') as AsyncIterable<[KeyRequest]>) {
  const { id, combination } = request
  if (!display) reply(request, false)
  else reply(request, await (combination ? take(display, id, combination) : release(display, id)))
}
