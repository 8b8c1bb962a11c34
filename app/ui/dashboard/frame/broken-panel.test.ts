import { join } from 'node:path'
import { build } from 'esbuild'
import { expect, test } from 'vitest'
import { openPage } from '#test/browser.ts'

test('a panel that can not be drawn says so, can be tried again, and leaves the others alone', async () => {
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, 'broken-panel.fixture.tsx')],
    loader: { '.css': 'empty', '.svg': 'empty' },
    bundle: true,
    write: false,
  })
  const page = await openPage('about:blank')
  await page.route('**/dashboard?*', route => route.fulfill({ contentType: 'text/html', body: '<body>' }))
  await page.goto('http://127.0.0.1:3000/dashboard?port=3000')
  await page.addScriptTag({ content: outputFiles[0]!.text })

  await page.locator('[data-panel=tts]').press('Enter')
  expect(await page.locator('.panel:visible').textContent()).toBe('Speech')
  await page.locator('[data-panel=spotify]').press('Enter')
  await page.getByText('Spotify could not be shown').waitFor()
  await page.evaluate(() => dispatchEvent(new Event('mend')))
  await page.getByText('Try again').press('Enter')
  await page.getByText('Mended').waitFor()
})
