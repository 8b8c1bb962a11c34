import type { Locator, Page } from 'playwright-core'
import { PNG } from './creator.ts'

/** Works the open design of a dashboard page as a streamer does. */
export function driveEditor(page: Page) {
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  const stage = page.locator('.stage-surface .cv-stage')

  return {
    page,
    button,
    stage,
    layers: stage.locator('.cv-layer'),
    handle: (name: string) => page.locator(`[data-handle=${name}]`),
    row: (name: string) =>
      page.locator('.layers-rail li').filter({ has: page.locator(`b:text-is("${name}")`) }),
    rowNames: () => page.locator('.layers-rail li b').allTextContents(),
    saveState: () => page.locator('.editor-title .pill').textContent(),

    /** Without a name, a new design. */
    async open(name?: string): Promise<void> {
      await button(/Zintra Create/).click()
      const opener = name
        ? page.getByRole('article', { name }).getByLabel('Open in editor')
        : button('New overlay').first()
      await opener.click()
      await stage.waitFor()
    },

    async add(label: string): Promise<void> {
      await button('Add layer').click()
      await page.locator('.add-menu').getByText(label, { exact: true }).click()
    },

    /** By so many percent of the stage. */
    async drag(what: Locator, dx: number, dy: number): Promise<void> {
      const { width, height } = (await stage.boundingBox())!
      await what.hover()
      const from = (await what.boundingBox())!
      const [x, y] = [from.x + from.width / 2, from.y + from.height / 2]
      await page.mouse.down()
      await page.mouse.move(x + (dx * width) / 100, y + (dy * height) / 100, { steps: 3 })
      await page.mouse.up()
    },

    upload: (name: string, buffer: Buffer = PNG) =>
      page.locator('.inspector input[type=file]').setInputFiles({ name, mimeType: 'image/png', buffer }),

    async save(name?: string): Promise<void> {
      await button(/^Save (overlay|changes)$/).click()
      const field = page.getByLabel('Overlay name')
      // A dialog that has just come up takes no press.
      await field.click({ trial: true })
      if (name) await field.fill(name)
      await field.press('Enter')
    },
  }
}

/** Where each layer is drawn, as x, y, w and h in whole percent of its stage. */
export async function measureLayers(stage: Locator): Promise<number[][]> {
  const frame = (await stage.boundingBox())!
  const boxes = await Promise.all((await stage.locator('.cv-layer').all()).map(layer => layer.boundingBox()))
  return boxes.map(box =>
    [
      (box!.x - frame.x) / frame.width,
      (box!.y - frame.y) / frame.height,
      box!.width / frame.width,
      box!.height / frame.height,
    ].map(share => Math.round(share * 100)),
  )
}
