import type { Page } from 'playwright-core'

/** Answers a function that tells how many of the page's endless animations have ended or begun since this call. */
export async function watchAnimations(page: Page) {
  const before = await page.evaluateHandle(() => {
    const endless = () =>
      document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations === Infinity)
    return { endless, running: endless() }
  })
  return () =>
    before.evaluate(({ endless, running }) => {
      const now = endless()
      const kept = running.filter(animation => now.includes(animation)).length
      return { kept, changed: now.length + running.length - 2 * kept }
    })
}
