import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** A page reads as it loads and again as it connects. A test that begins sooner races with those answers. */

declare const traffic: { awaited: number; welcomes: number }

/** Runs in the page. Counted there, an answer and the question that follows from it leave no gap. */
function countTraffic(): void {
  const traffic = { awaited: 0, welcomes: 0 }
  Object.assign(window, { traffic })

  function counted<Answer>(answer: Promise<Answer>): Promise<Answer> {
    traffic.awaited++
    return answer.finally(() => traffic.awaited--)
  }

  const { fetch } = window
  const { json } = Response.prototype
  window.fetch = (...request) => counted(fetch(...request))
  Response.prototype.json = function () {
    return counted(json.call(this))
  }
  window.WebSocket = class extends WebSocket {
    constructor(address: string | URL, protocols?: string | string[]) {
      super(address, protocols)
      const welcomed = Promise.withResolvers<unknown>()
      void counted(welcomed.promise)
      this.addEventListener('close', welcomed.resolve)
      this.addEventListener('message', ({ data }) => {
        // Socket.IO's word that the page will hear everything from now on.
        if (String(data).startsWith('40{')) welcomed.resolve(++traffic.welcomes)
      })
    }
  }
}

/** Before the page loads, for the two waits below. */
export async function watchTraffic(page: Page): Promise<void> {
  await page.addInitScript(countTraffic)
}

/** Until the page is connected and has every answer that it has asked for. Its clock may be paused. */
export async function untilCaughtUp(page: Page): Promise<void> {
  await expect.poll(() => page.evaluate(() => traffic.welcomes > 0 && traffic.awaited === 0)).toBe(true)
}

/** Until a window has its answers and has drawn them. Its effects, which may ask for more, run after a frame. */
export async function untilSettled(page: Page): Promise<void> {
  async function isQuietForAFrame(): Promise<boolean> {
    if (traffic.awaited > 0) return false
    await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
    return traffic.awaited === 0
  }
  await expect.poll(() => page.evaluate(isQuietForAFrame)).toBe(true)
}
