import type { Page } from 'playwright-core'
import { type DesktopApi, MESSAGES, REQUESTS } from '../app/contracts/bridge.ts'
import { openPage } from './browser.ts'

/** A page of our own windows, whose calls of the core process are answered by the test. */
export async function openWindowPage(address: string, desktop: Partial<DesktopApi> = {}): Promise<Page> {
  const page = await openPage('about:blank')
  await page.exposeFunction('callDesktop', (method: keyof DesktopApi, ...args: never[]) =>
    (desktop[method] as ((...args: never[]) => unknown) | undefined)?.(...args),
  )
  await page.addInitScript(
    methods => {
      const { callDesktop } = window as unknown as { callDesktop(...args: unknown[]): Promise<unknown> }
      const bridge = methods.map(method => [method, (...args: unknown[]) => callDesktop(method, ...args)])
      Object.assign(window, { desktopApi: Object.fromEntries(bridge) })
    },
    Object.keys({ ...REQUESTS, ...MESSAGES }),
  )
  await page.goto(address)
  return page
}
