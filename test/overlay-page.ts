import type { BrowserContextOptions, Page } from 'playwright-core'
import { openPage } from './browser.ts'
import { untilCaughtUp, watchTraffic } from './traffic.ts'

/** An overlay that has read its settings and its state, and hears everything from now on. */
export async function openOverlayPage(
  address: string,
  options?: BrowserContextOptions,
  prepare?: (page: Page) => Promise<unknown>,
): Promise<Page> {
  const page = await openPage('about:blank', options)
  await watchTraffic(page)
  await prepare?.(page)
  await page.goto(address)
  await untilCaughtUp(page)
  return page
}
