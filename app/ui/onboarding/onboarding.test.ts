import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import type { DesktopApi } from '#contracts/bridge.ts'
import { LEGAL } from '#contracts/legal-copy.ts'
import { SHELL_PAGES_DIR } from '#core/paths.ts'
import { pauseClock } from '#test/browser.ts'
import { openWindowPage } from '#test/window-page.ts'

const address = pathToFileURL(join(SHELL_PAGES_DIR, 'onboarding.html')).href

async function openAgreements(desktop?: Partial<DesktopApi>) {
  const page = await openWindowPage(address, desktop)
  await page.setViewportSize({ width: 520, height: 720 })
  await page.getByText('Get started').click()
  const [terms, privacy, age] = await page.getByRole('checkbox').all()
  return { page, terms: terms!, privacy: privacy!, age: age!, accept: page.getByText(/^Accept/) }
}

/** Scrolls a text to this many pixels before its end. */
async function read(page: Page, title: string, left = 0) {
  await page.getByLabel(title, { exact: true }).evaluate((text, pixels) => {
    text.scrollTop = text.scrollHeight - text.clientHeight - pixels
  }, left)
}

test('only who has read both texts to the end and is of age can accept', async () => {
  const { page, terms, privacy, age, accept } = await openAgreements()
  const isOpen = async () => [await terms.isEnabled(), await privacy.isEnabled(), await accept.isEnabled()]
  await age.check()
  await read(page, 'Terms of Service', 9)
  expect(await isOpen()).toEqual([false, false, false])
  // A click on what is still locked leads to the text that unlocks it.
  await privacy.click({ force: true })
  expect(await page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('Privacy Policy')

  await read(page, 'Terms of Service', 8)
  await expect.poll(isOpen).toEqual([true, false, false])
  await read(page, 'Privacy Policy')
  await expect.poll(isOpen).toEqual([true, true, true])
  expect([await terms.isChecked(), await privacy.isChecked()]).toEqual([true, true])

  for (const box of [terms, privacy, age]) {
    await box.uncheck()
    await expect.poll(isOpen).toEqual([true, true, false])
    expect(await accept.textContent()).toBe('Accept all to continue')
    await box.check()
    await expect.poll(() => accept.textContent()).toBe('Accept & continue')
  }
})

test('sends the version that was read, and returns with everything ticked when it is refused', async () => {
  const setConsent = vi.fn<DesktopApi['setConsent']>().mockResolvedValue({ ok: false })
  const { page, age, accept } = await openAgreements({ setConsent })
  await read(page, 'Terms of Service')
  await read(page, 'Privacy Policy')
  await age.check()
  await pauseClock(page)

  for (const attempt of [1, 2]) {
    await accept.click()
    await page.getByText('Installing Zintra').waitFor()
    expect(setConsent).toHaveBeenCalledTimes(attempt - 1)
    await page.clock.runFor(3600)
    await page.getByText('We could not save your agreement.').waitFor()
    expect(await page.getByRole('checkbox', { checked: true }).count()).toBe(3)
    setConsent.mockRejectedValue(new Error('Disk full'))
  }
  expect(setConsent).toHaveBeenCalledWith({ acceptedVersion: LEGAL.version, accepted18Plus: true })
})
