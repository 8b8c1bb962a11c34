import { expect, onTestFinished, test } from 'vitest'
import { openPage } from '../../../../../../../test/browser.ts'
import { callCreator } from '../../../../../../../test/creator.ts'
import { driveEditor, measureLayers } from '../../../../../../../test/creator-editor.ts'
import { createUser, startDesktop } from '../../../../../../../test/desktop.ts'
import { STREAMER_WITH_KEY } from '../../../../../../../test/live-room/join.ts'
import { startLiveRoom } from '../../../../../../../test/live-room/room.ts'
import { screenViewPath } from '../../../../../../contracts/features/creator.ts'

const PLACES = [
  [10, 20, 75, 55],
  [15, 30, 30, 38],
  [45, 60, 40, 12],
]

test('a design made by pointer is the same picture after a restart, and on its Screen', async () => {
  const room = await startLiveRoom()
  onTestFinished(room.close)
  const { port, dataRoot } = await createUser(STREAMER_WITH_KEY)
  async function start(name?: string) {
    const desktop = await startDesktop(dataRoot)
    const editor = driveEditor(await desktop.shown('dashboard'))
    await editor.open(name)
    async function picture(): Promise<Buffer> {
      await editor.stage.click({ position: { x: 8, y: 8 } })
      await editor.stage.locator('img').evaluate((image: HTMLImageElement) => image.decode())
      await editor.page.evaluate(() => document.fonts.ready)
      return editor.stage.screenshot()
    }
    return { ...editor, desktop, picture }
  }

  const first = await start()
  await first.add('Background shape')
  await first.drag(first.handle('nw'), -5, -5)
  await first.add('Image / GIF')
  await first.drag(first.layers.last(), -25, -5)
  await first.drag(first.handle('se'), 10, 10)
  await first.upload('logo.png')
  await first.stage.locator('img').waitFor()
  await first.add('Text')
  await first.drag(first.layers.last(), 15, 20)
  await first.drag(first.handle('s'), 0, 15)
  await first.page.keyboard.press('Control+z')
  await first.page.getByRole('slider', { name: 'Display for' }).press('End')
  await first.button(/Event ·/).click()
  await first.button(/When you receive any gift/).click()
  await first.page.keyboard.press('Escape')
  await first.save('Thanks')
  await first.button('Dismiss').click()
  expect(await measureLayers(first.stage)).toEqual(PLACES)
  const before = await first.picture()
  await first.page.evaluate(() => window.desktopApi!.windowClose())
  await first.desktop.ended()
  await expect.poll(room.listeners).toBe(0)

  const second = await start('Thanks')
  expect((await second.picture()).equals(before)).toBe(true)

  const { send, addScreen } = callCreator(port)
  const { id, slug } = await addScreen('Main')
  await send('PUT', `screens/${id}/overlays/${(await send('GET', 'overlays')).body.overlays[0].id}`)
  const screen = await openPage(`http://127.0.0.1:${port}${screenViewPath(slug)}`)
  onTestFinished(() => screen.context().close())
  // Until both the application and the page are listening.
  await expect
    .poll(() => {
      room.gift('anna', { name: 'Rose' })
      return screen.locator('.overlay-instance').count()
    })
    .toBe(1)
  for (const height of [1080, 540]) {
    await screen.setViewportSize({ width: (height * 16) / 9, height })
    await expect.poll(() => measureLayers(screen.locator('.overlay-instance'))).toEqual(PLACES)
  }
  await screen.locator('img[src*="/creator/media/"]').waitFor()
})
