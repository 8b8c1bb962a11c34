import type { BrowserContextOptions, Locator, Page } from 'playwright-core'
import { openPage } from './browser.ts'
import { untilCaughtUp, watchTraffic } from './traffic.ts'

/** What broadcasting software adds to every page by itself, after the page's own style. */
function addSourceStyle(): void {
  addEventListener('load', () => {
    const style = document.createElement('style')
    style.textContent = 'body { background-color: rgba(0, 0, 0, 0); margin: 0px auto; overflow: hidden; }'
    document.head.append(style)
  })
}

/** An overlay that has read its settings and its state, and hears everything from now on. */
export async function openOverlayPage(
  address: string,
  options?: BrowserContextOptions,
  prepare?: (page: Page) => Promise<unknown>,
): Promise<Page> {
  const page = await openPage('about:blank', options)
  await watchTraffic(page)
  await page.addInitScript(addSourceStyle)
  await prepare?.(page)
  await page.goto(address)
  await untilCaughtUp(page)
  return page
}

/** What viewers don't see whole, because the source ends there, or something around it does. */
export async function cutOff(parts: Locator): Promise<string[]> {
  await parts.first().waitFor()
  return parts.evaluateAll(
    nodes =>
      new Promise(resolve => {
        const observer = new IntersectionObserver(seen => {
          const cut = seen.filter(({ intersectionRatio }) => intersectionRatio < 0.99)
          resolve(cut.map(({ target }) => target.textContent))
        })
        for (const node of nodes) observer.observe(node)
      }),
  )
}
