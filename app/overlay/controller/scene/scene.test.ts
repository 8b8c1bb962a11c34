import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { CONTROLLERS } from '#contracts/controller/controllers.ts'
import { getStockThemeGroupId } from '#contracts/controller/stock-theme-groups.ts'
import {
  CONTROLLER_TYPES,
  type ControllerType,
  controllerOverlayDefaults,
  THEME_GROUP_IDS,
  type ThemeGroupId,
} from '#contracts/settings/controller-overlay.ts'
import { injectGamepads, plugIn } from '#test/features/gamepad.ts'
import { startLocalServer } from '#test/local-server.ts'

const { openOverlay, saveSettings } = await startLocalServer()
/** At half its resolution: every pixel is read several times. */
const SOURCE = { viewport: { width: 800, height: 600 }, deviceScaleFactor: 0.5 }
const [WIDTH, HEIGHT] = [400, 300]

const solid = (hue: number, lightness = 50) => ({
  hue,
  saturation: 100,
  lightness,
  intensity: 100,
  mode: 'solid',
})
const allIn = (color: object) => Object.fromEntries(THEME_GROUP_IDS.map(id => [id, color]))
const GREEN = allIn(solid(120))

async function save(controllerType: ControllerType, fields: object): Promise<void> {
  await saveSettings({
    controllerOverlay: { ...controllerOverlayDefaults, controllerType, finish: { id: 'none' }, ...fields },
  })
}

async function openPad(type: ControllerType, fields: object): Promise<Page> {
  await save(type, fields)
  const page = await openOverlay('/controller', SOURCE, injectGamepads)
  await page.locator(`#ctrl-${type}.active`).waitFor()
  // A picture that is missing fails here.
  await page.locator('image').evaluateAll(async images => {
    const addresses = new Set(images.map(image => image.getAttribute('href')!))
    await Promise.all([...addresses].map(src => Object.assign(new Image(), { src }).decode()))
  })
  return page
}

/** Red, green, blue and alpha of every pixel, row by row. */
async function picture(page: Page): Promise<Buffer> {
  const png = await page.screenshot({ omitBackground: true, animations: 'disabled' })
  const bytes = await page.evaluate(async base64 => {
    const image = Object.assign(new Image(), { src: `data:image/png;base64,${base64}` })
    await image.decode()
    const canvas = new OffscreenCanvas(image.width, image.height).getContext('2d')!
    canvas.drawImage(image, 0, 0)
    const reader = new FileReader()
    reader.readAsDataURL(new Blob([canvas.getImageData(0, 0, image.width, image.height).data]))
    await new Promise(resolve => reader.addEventListener('load', resolve))
    return String(reader.result).split(',')[1]!
  }, png.toString('base64'))
  return Buffer.from(bytes, 'base64')
}

/** The pixels that these drawings cover, each drawn plainly on its box. */
function covered(page: Page, ids: string[], leastAlpha: number): Promise<number[]> {
  return page
    .evaluate(
      async ({ ids, leastAlpha, width, height }) => {
        const canvas = new OffscreenCanvas(width, height).getContext('2d')!
        canvas.scale(devicePixelRatio, devicePixelRatio)
        for (const id of ids) {
          const layer = document.getElementById(id)!
          const image = Object.assign(new Image(), { src: layer.getAttribute('href') })
          await image.decode()
          const box = layer.getBoundingClientRect()
          canvas.drawImage(image, box.x, box.y, box.width, box.height)
        }
        const { data } = canvas.getImageData(0, 0, width, height)
        const found: number[] = []
        for (let at = 0; at < data.length; at += 4) if (data[at + 3]! >= leastAlpha) found.push(at)
        // A list crosses over far more slowly than its text.
        return JSON.stringify(found)
      },
      { ids, leastAlpha, width: WIDTH, height: HEIGHT },
    )
    .then(JSON.parse)
}

const everyPixel = Array.from({ length: WIDTH * HEIGHT }, (_, index) => index * 4)
/** An edge may fall one pixel further in the page than on a canvas. */
const withNeighbours = (at: number) => [at, at - 4, at + 4, at - WIDTH * 4, at + WIDTH * 4]
const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

const artOf = (type: ControllerType, group: ThemeGroupId) =>
  Object.entries(CONTROLLERS[type].layout.runtime.stockAssets)
    .filter(([id, asset]) => getStockThemeGroupId(type, id, asset) === group)
    .map(([id]) => id)

describe.each(CONTROLLER_TYPES)('%s', type => {
  // The light is left out: its glow is meant to spill.
  test('a colour changes pixels only inside its part', async () => {
    const page = await openPad(type, { themeGroups: GREEN })
    const before = await picture(page)
    for (const group of THEME_GROUP_IDS.filter(id => id !== 'light')) {
      const art = artOf(type, group)
      await save(type, { themeGroups: { ...GREEN, [group]: solid(0) } })
      await page
        .locator(`#stock-tint-filter-${art[0]}-flood[flood-color^="hsl(0 "]`)
        .waitFor({ state: 'attached' })
      const after = await picture(page)
      const inside = new Set((await covered(page, art, 1)).flatMap(withNeighbours))
      const reddened = everyPixel.filter(at => after[at + 3]! > 32 && after[at]! - before[at]! > 16)
      expect(reddened.length, group).toBeGreaterThan(300)
      expect(reddened.filter(at => !inside.has(at)).length, group).toBe(0)
    }
  })

  test('a gradient runs once across its group', async () => {
    const sweep = { ...solid(0), mode: 'gradient', gradient: { colorB: solid(240), angle: 90 } }
    const page = await openPad(type, { themeGroups: { ...GREEN, buttons: sweep } })
    const pixels = await picture(page)
    const buttons = (await covered(page, artOf(type, 'buttons'), 255)).filter(at => pixels[at + 1]! < 24)
    const columnOf = (at: number) => Math.floor(((at / 4) % WIDTH) / 12)
    const columns = [...Map.groupBy(buttons, columnOf)]
      .filter(([, members]) => members.length > 12)
      .sort(([left], [right]) => left - right)
    const blueShares = columns.map(([, members]) =>
      mean(members.map(at => pixels[at + 2]! / (pixels[at]! + pixels[at + 2]!))),
    )

    expect(blueShares).toEqual(blueShares.toSorted((left, right) => left - right))
    expect(blueShares[0]).toBeLessThan(0.15)
    expect(blueShares.at(-1)).toBeGreaterThan(0.85)
  })

  test('a half-pulled trigger is half as bright as a fully pulled one', async () => {
    const page = await openPad(type, {
      themeGroups: allIn(solid(0, 0)),
      pressFeedback: { lightness: 100, strength: 60 },
    })
    const { visualMap, stockPressedMap } = CONTROLLERS[type].layout.runtime
    const triggers = Object.values(visualMap.triggers).map(id => stockPressedMap[id]!)
    await (await plugIn(page, 'DualSense')).hold({ buttons: { 6: 0.5, 7: 1 } })
    await page.locator(`#${triggers[1]}-press[style*="0.6"]`).waitFor({ state: 'attached' })
    const pixels = await picture(page)
    const brightness = async (id: string) => mean((await covered(page, [id], 255)).map(at => pixels[at]!))
    // A little more than half: the shading over a press grows with it.
    expect((await brightness(triggers[0]!)) / (await brightness(triggers[1]!))).toBeCloseTo(0.53, 1)
  })
})

test('a setting that is none of the scene’s touches nothing in it, and a pad is built once', async () => {
  const page = await openPad('ps5', {})
  await save('xbox', {})
  await page.locator('#ctrl-xbox.active').waitFor()
  await save('ps5', {})
  await page.locator('#ctrl-ps5.active').waitFor()
  expect(await page.locator('.ctrl-svg').count()).toBe(2)

  const changes = await page.evaluateHandle(() => {
    const changes: string[] = []
    const observer = new MutationObserver(records =>
      changes.push(...records.map(({ target }) => target.nodeName)),
    )
    for (const drawing of document.querySelectorAll('svg'))
      observer.observe(drawing, { subtree: true, attributes: true, childList: true })
    return changes
  })
  await save('ps5', { showLabel: true })
  await page.locator('#ctrl-label.visible').waitFor()
  expect(await changes.jsonValue()).toEqual([])
})
