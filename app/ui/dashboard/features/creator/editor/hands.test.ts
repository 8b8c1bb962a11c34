import { expect, test } from 'vitest'
import { click, press, startDesk } from '#test/desk.ts'
import { createUser, startDesktop } from '#test/desktop.ts'
import { driveEditor, measureLayers } from '#test/features/creator-editor.ts'
import { xdotool } from '#test/screen.ts'

test('an unsteady click, a key held too long and keys in the middle of a drag cost no layer and no undo', async () => {
  await startDesk()
  const desktop = await startDesktop((await createUser()).dataRoot)
  const { stage, rowNames, ...editor } = driveEditor(await desktop.shown('dashboard'))
  const places = () => measureLayers(stage)
  const hold = (keys: string) => xdotool(`keydown ${keys} sleep 1.5 keyup ${keys}`)
  await editor.open()
  await editor.add('Background shape')
  await editor.add('Text')
  const [background, text] = await places()
  await press('Delete')
  await expect.poll(rowNames).toEqual(['Background'])

  await click(stage)
  for (let time = 0; time < 5; time++) await xdotool('mousedown 1 mousemove_relative 1 1 mouseup 1')
  expect(await places()).toEqual([background])
  await hold('Right')
  await expect.poll(async () => (await places())[0]![0]).toBeGreaterThan(background![0]!)
  await press('ctrl+z')
  await expect.poll(places).toEqual([background])
  await press('ctrl+z')
  await expect.poll(places).toEqual([background, text])

  await press('ctrl+c')
  await xdotool('keydown ctrl')
  await hold('v')
  await expect.poll(rowNames).toEqual(['Text copy', 'Text', 'Background'])
  await hold('z')
  await xdotool('keyup ctrl')
  await expect.poll(rowNames).toEqual(['Text', 'Background'])

  await click(stage)
  const left = async () => (await places())[1]![0]!
  await xdotool('mousedown 1 mousemove_relative 40 40')
  // A busy browser hands a key on ahead of the press before it, and then the drag has yet to begin.
  await expect.poll(left).toBeGreaterThan(text![0]!)
  const held = await left()
  await xdotool('key ctrl+z key Delete mousemove_relative 40 0 mouseup 1')
  await expect.poll(left).toBeGreaterThan(held)
  await press('ctrl+z')
  await expect.poll(places).toEqual([background, text])
})
