import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { expect, test } from 'vitest'
import type { Question } from '#contracts/message-box.ts'
import { SHELL_PAGES_DIR } from '#core/paths.ts'
import { openPage } from '#test/browser.ts'

test('a box that asks for a file takes the first click into its name, and no early press of its buttons', async () => {
  const question: Question = {
    message: 'Save',
    path: '/home/anna/stats.csv',
    buttons: ['Save', 'Cancel'],
    defaultButton: 0,
  }
  const address = pathToFileURL(join(SHELL_PAGES_DIR, 'message-box.html'))
  address.search = String(new URLSearchParams({ question: JSON.stringify(question) }))
  const page = await openPage(address.href)
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Animation.enable')
  // The half second in which it can't have been read lasts for as long as the test needs it.
  await devtools.send('Animation.setPlaybackRate', { playbackRate: 0 })
  const answer = page.evaluate(() => window.ask())

  const button = (await page.getByText('Save', { exact: true }).last().boundingBox())!
  await page.mouse.click(button.x + 5, button.y + 5)
  await page.getByLabel('File').click({ clickCount: 3 })
  await page.keyboard.type('/tmp/new.csv')
  await page.keyboard.press('Enter')
  await devtools.send('Animation.setPlaybackRate', { playbackRate: 1 })
  await page.getByText('Cancel').click()
  expect(await answer).toEqual({ button: 1, path: '/tmp/new.csv' })
})
