import { execFileSync } from 'node:child_process'
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach } from 'vitest'
import { findBrowser } from '../app/shell/desktop/find-browser.mjs'

/** Pages for tests, in the browser that this machine has: one browser a test file, started when first asked for. */
let browser: Promise<Browser> | undefined

/** No test may reach the network by way of the browser's own errands. */
const QUIET = [
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--no-first-run',
  '--disable-quic',
]

export function launchBrowser(): Promise<Browser> {
  browser ??= chromium.launch({ executablePath: findBrowser(), args: QUIET })
  return browser
}

const thrown: Error[] = []

/** A page with cookies and storage of its own. What it throws fails the test. */
export async function openPage(address: string, options?: BrowserContextOptions): Promise<Page> {
  const context = await (await launchBrowser()).newContext(options)
  context.on('weberror', webError => thrown.push(webError.error()))
  const page = await context.newPage()
  await page.goto(address)
  return page
}

afterEach(() => {
  const [first] = thrown.splice(0)
  if (first) throw first
})

afterAll(async () => {
  await (await browser)?.close()
})

/** Builds the pages if they have changed, so that a test always sees the present source. */
export function buildPages(): void {
  execFileSync(process.execPath, ['scripts/build.ts'])
}
