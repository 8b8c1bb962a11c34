import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { chromium, type Page } from 'playwright-core'
import { OVERLAY_PAGE_ROUTES } from '#contracts/overlay-address.ts'
import { SHELL_PAGES_DIR } from '#core/paths.ts'
import { UNUSED_FEATURES } from '#desktop/chromium/browser/unused-features.ts'
import { findBrowser } from '#desktop/find-browser.mjs'
import { windowQuery } from '#server/http/window-key.ts'
import type { Figure } from '../bench.ts'
import { openLongShow } from './shared/eight-hours.ts'
import { finishAnimations, liveHeap } from './shared/page-heap.ts'

const VIEWERS = 200
const STEP_MS = 300_000
/** A real first hour meets every boss and fills every bounded list. A dozen samples would leave that to later hours. */
const FIRST_STEP_MS = 60_000
/** Laid out as in a scene, but painted small: all pages share this machine. */
const SOURCE = { viewport: { width: 800, height: 600 }, deviceScaleFactor: 0.125 }

interface Marked {
  lastMark: string
  onMark?(): void
}

/** Runs in a page. A mark follows each step's events over the same socket, so whoever has it has handled them all. */
function listenForMarks(): void {
  const marked = window as unknown as Marked
  window.WebSocket = class extends WebSocket {
    constructor(address: string | URL) {
      super(address)
      this.addEventListener('message', ({ data }) => {
        if (!String(data).startsWith('42["mark ')) return
        marked.lastMark = data
        marked.onMark?.()
      })
    }
  }
}

function reachMark(mark: string): Promise<void> {
  const marked = window as unknown as Marked
  return new Promise(resolve => {
    marked.onMark = resolve
    if (marked.lastMark?.includes(mark)) resolve()
  })
}

/** Runs in a page. A home panel in mid-show asks the shell nothing that matters. */
function standInForShell(): void {
  Object.assign(window, { desktopApi: new Proxy({}, { get: () => async () => {} }) })
}

/** The dashboard and every overlay in a real browser, whose clock jumps along with the core's. */
export default async function measure(): Promise<Figure[]> {
  const show = await openLongShow(VIEWERS)
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: [
      `--disable-features=${UNUSED_FEATURES.join(',')}`,
      // Or machine code would count as growth, while the browser learns what is hot.
      '--js-flags=--max-opt=0',
      '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1',
    ],
  })
  const context = await browser.newContext(SOURCE)
  await context.addInitScript(listenForMarks)
  await context.addInitScript(standInForShell)
  await context.clock.install()
  // A page whose clock jumps would take the server for dead.
  show.io.engine.opts.pingTimeout = 2 ** 30
  const paths = new Map<string, string>(OVERLAY_PAGE_ROUTES.toReversed().map(([path, name]) => [name, path]))
  paths.set('creator-screen', new URL(show.screenUrl).pathname)
  const dashboard = pathToFileURL(join(SHELL_PAGES_DIR, 'dashboard.html'))
  paths.set('dashboard', `${dashboard}?${new URLSearchParams(windowQuery(show.port))}`)
  const pages = new Map<string, Page>()
  await Promise.all(
    [...paths].map(async ([name, path]) => {
      const page = await context.newPage()
      pages.set(name, page)
      await page.goto(new URL(path, `http://127.0.0.1:${show.port}`).href, { timeout: 0 })
    }),
  )

  while (show.io.sockets.sockets.size < pages.size) await pause(50)

  let steps = 0
  async function catchUp(stepMs: number): Promise<void> {
    const mark = `mark ${++steps}.`
    for (const { conn } of show.io.sockets.sockets.values()) conn.write(`2["${mark}"]`)
    await Promise.all([...pages.values()].map(page => page.evaluate(reachMark, mark)))
    await context.clock.fastForward(stepMs)
  }

  async function heaps(): Promise<number[]> {
    await context.clock.fastForward(STEP_MS)
    await Promise.all([...pages.values()].map(finishAnimations))
    return Promise.all([...pages.values()].map(liveHeap))
  }

  await show.playHours(1, FIRST_STEP_MS, catchUp)
  const first = await heaps()
  await show.playHours(7, STEP_MS, catchUp)
  const last = await heaps()
  await browser.close()

  const growths = [...pages.keys()].map((name, index) => ({ name, value: last[index]! / first[index]! }))
  await show.close()
  const { name, value } = growths.toSorted((one, other) => other.value - one.value)[0]!
  const sum = (heaps: number[]) => heaps.reduce((total, heap) => total + heap)
  return [
    {
      value: sum(last) / sum(first),
      unit: `× the heap of the first hour after eight, in ${pages.size} pages together`,
      atMost: 1.1,
    },
    { value, unit: `× in the one that grew most (${name})`, atMost: 1.1 },
  ]
}
