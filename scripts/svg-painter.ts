import { readFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findBrowser } from '../app/shell/desktop/find-browser.mjs'

/** Turns square drawings into PNGs with a clear background. */
export async function openSvgPainter() {
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage()
  return {
    async draw(file: string, size: number): Promise<Buffer> {
      await page.setViewportSize({ width: size, height: size })
      const style = `body{margin:0}svg{display:block;width:${size}px;height:${size}px}`
      await page.setContent(`<style>${style}</style>${readFileSync(file, 'utf8')}`)
      return page.screenshot({ omitBackground: true })
    },
    close: () => browser.close(),
  }
}
