import type { Page } from 'playwright-core'
import {
  type DesktopApi,
  MESSAGES,
  PUSHES,
  type PushListener,
  type PushName,
  REQUESTS,
} from '../app/contracts/bridge.ts'
import { openPage } from './browser.ts'

/** A page of our own windows, whose calls of the core process are answered by the test. */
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
  await page.goto(address)
  await untilBuilt(page)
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

/** Saves a test the dashboard's opening show, which on a slow machine may be over already. */
export async function skipLaunchLoader(page: Page): Promise<void> {
  await page.evaluate(() => document.getElementById('launch-loader')?.remove())
}
