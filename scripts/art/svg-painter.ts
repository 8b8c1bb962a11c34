import { readFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findBrowser } from '#desktop/find-browser.mjs'

/** Turns drawings into PNGs with a clear background, square unless a height is given. */
export async function openSvgPainter() {
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage()
  return {
    async draw(file: string, width: number, height = width): Promise<Buffer> {
      await page.setViewportSize({ width, height })
      const style = `body{margin:0}svg{display:block;width:${width}px;height:${height}px}`
      await page.setContent(`<style>${style}</style>${readFileSync(file, 'utf8')}`)
      return page.screenshot({ omitBackground: true })
    },
    /** A PNG that fills a screen is ten times the size. */
    async toWebp(png: Buffer): Promise<Buffer> {
      await page.setContent(`<img src="data:image/png;base64,${png.toString('base64')}"><canvas></canvas>`)
      const address = await page.evaluate<string>(`{
        const [picture, canvas] = document.body.children
        Object.assign(canvas, { width: picture.width, height: picture.height })
        canvas.getContext('2d').drawImage(picture, 0, 0)
        canvas.toDataURL('image/webp', 0.9)
      }`)
      return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')
    },
    close: () => browser.close(),
  }
}
