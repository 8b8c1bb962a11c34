import type { Page } from 'playwright-core'
import {
  type DesktopApi,
  MESSAGES,
  PUSHES,
  type PushListener,
  type PushName,
  REQUESTS,
} from '#contracts/bridge.ts'
import { openPage } from './browser.ts'
import { watchToasts } from './toasts.ts'
import { untilSettled, watchTraffic } from './traffic.ts'

/** A page of our own windows, ready for use, whose calls of the core process are answered by the test. */
export async function openWindowPage(address: string, desktop: Partial<DesktopApi> = {}): Promise<Page> {
  const page = await openPage('about:blank')
  await page.exposeFunction('callDesktop', (method: keyof DesktopApi, ...args: never[]) =>
    (desktop[method] as ((...args: never[]) => unknown) | undefined)?.(...args),
  )
  await page.addInitScript(
    ({ calls, pushes }) => {
      const { callDesktop } = window as unknown as { callDesktop(...args: unknown[]): Promise<unknown> }
      const listen = (name: string, listener: (...payload: unknown[]) => void) => {
        const deliver = (event: Event) => listener(...(event as CustomEvent<unknown[]>).detail)
        addEventListener(name, deliver)
        return () => removeEventListener(name, deliver)
      }
      const bridge = [
        ...calls.map(method => [method, (...args: unknown[]) => callDesktop(method, ...args)]),
        ...pushes.map(method => [method, (listener: () => void) => listen(method, listener)]),
      ]
      Object.assign(window, { desktopApi: Object.fromEntries(bridge) })
    },
    { calls: Object.keys({ ...REQUESTS, ...MESSAGES }), pushes: Object.keys(PUSHES) },
  )
  await watchTraffic(page)
  await watchToasts(page)
  await page.goto(address)
  await untilReady(page)
  return page
}

/** The dashboard builds its panels only after it has loaded. Other windows have nothing to wait for. */
export async function untilBuilt(page: Page): Promise<void> {
  await page.locator('#dashboard:empty').waitFor({ state: 'detached' })
}

/** What `push` does in the application, for a page of `openWindowPage`. */
export async function pushToPage<Name extends PushName>(
  page: Page,
  name: Name,
  ...payload: Parameters<PushListener<Name>>
): Promise<void> {
  const message: { name: string; detail: unknown[] } = { name, detail: payload }
  await page.evaluate(({ name, detail }) => dispatchEvent(new CustomEvent(name, { detail })), message)
}

/** Until a page that has just loaded is as a streamer first meets it, but without the dashboard's opening show. */
export async function untilReady(page: Page): Promise<void> {
  await page.evaluate(() => document.getElementById('launch-loader')?.remove())
  await untilBuilt(page)
  await untilSettled(page)
}
