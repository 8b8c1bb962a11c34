import { execFile } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { createTurns } from '#contracts/in-turn.ts'
import type { ProcessMetric } from '../desktop-shell.ts'
import type { Page } from './browser/page.ts'

/** The part of a trace that says which process holds which frame. */
interface TraceEvent {
  args?: { data?: { frames?: { frame: string; processId?: number }[] } }
}

/** A trace ends when every process has answered, which takes seconds beside a game and an encoder. */
const TRACE_TIMEOUT_MS = 60_000

const processes = new Set<PageProcess>()

/** A browser records one trace at a time. */
const inTurn = createTurns()

/** The operating system's process behind a page. */
export class PageProcess {
  /** 0 while it isn't known. */
  id = 0
  found = Promise.resolve()
  #page: Page
  #lastKiB?: number
  #searches = 0

  constructor(page: Page) {
    this.#page = page
    processes.add(this)
    page.devtools.on('close', () => processes.delete(this))
  }

  /** A page can get another process with each document. */
  find(): void {
    this.id = 0
    this.#lastKiB = undefined
    this.#searches++
    this.found = inTurn(async () => {
      this.id = await traceProcessId(this.#page).catch(() => 0)
      this.#searches--
    })
  }

  /** After a search that failed: a page that is never measured would never be replaced. */
  findIfUnknown(): void {
    if (!this.id && !this.#searches) this.find()
  }

  /** Linux tells at once. Elsewhere a program has to be asked, and its answer serves the next call. */
  readMemoryKiB(): number | undefined {
    if (process.platform === 'linux') return readPrivateKiB(this.id)
    const [program, args] =
      process.platform === 'win32'
        ? ['tasklist', ['/fi', `PID eq ${this.id}`, '/fo', 'csv', '/nh']]
        : ['ps', ['-o', 'rss=', '-p', String(this.id)]]
    execFile(program, args, { windowsHide: true }, (_error, listing) => {
      // The last column, with whatever the language puts between thousands.
      this.#lastKiB = Number(listing.split('","').at(-1)?.replace(/\D/g, '')) || undefined
    })
    return this.#lastKiB
  }
}

/** Of the pages whose process somebody has asked for. Only a page whose memory is read is measured. */
export function readProcessMetrics(): ProcessMetric[] {
  const known = [...processes].filter(({ id }) => id)
  return known.map(page => ({
    pid: page.id,
    get memory() {
      return { privateBytes: page.readMemoryKiB() }
    },
  }))
}

function readPrivateKiB(pid: number): number | undefined {
  try {
    const figures = readFileSync(`/proc/${pid}/status`, 'utf8').matchAll(/^(?:RssAnon|VmSwap):\s*(\d+)/gm)
    return [...figures].reduce((sum, [, kiB]) => sum + Number(kiB), 0)
  } catch {
    // It has just ended.
    return undefined
  }
}

/** The protocol names a page's process nowhere but at the head of a trace, so an empty one is recorded. */
async function traceProcessId({ id, devtools }: Page): Promise<number> {
  let processId = 0
  const collect = ({ value }: { value: object[] }) => {
    const frames = (value as TraceEvent[]).flatMap(event => event.args?.data?.frames ?? [])
    processId = frames.find(({ frame }) => frame === id)?.processId ?? processId
  }
  const { promise: complete, resolve } = Promise.withResolvers<unknown>()
  const timer = setTimeout(resolve, TRACE_TIMEOUT_MS).unref()
  devtools.on('Tracing.dataCollected', collect).on('Tracing.tracingComplete', resolve).on('close', resolve)
  try {
    const includedCategories = ['disabled-by-default-devtools.timeline']
    await devtools.send('Tracing.start', { traceConfig: { includedCategories, excludedCategories: ['*'] } })
    await devtools.send('Tracing.end')
    await complete
    return processId
  } finally {
    clearTimeout(timer)
    devtools
      .off('Tracing.dataCollected', collect)
      .off('Tracing.tracingComplete', resolve)
      .off('close', resolve)
  }
}
