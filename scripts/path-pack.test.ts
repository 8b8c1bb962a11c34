import { once } from 'node:events'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startLocalServer } from '#test/local-server.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { createDataRoot, startProgram } from '#test/programs.ts'

async function installPack(dataRoot: string, ...folder: string[]) {
  const program = startProgram('scripts/path-pack.ts', dataRoot, ...folder)
  const [exitCode] = await once(program.child, 'close')
  return { exitCode, log: program.log() }
}

const dataRoot = createDataRoot()
/** Two hundred pictures take a busy computer longer than a test lasts. */
const sample = await installPack(dataRoot)

test('without a folder, a sample is drawn that plays on the overlay', async () => {
  expect(sample).toEqual({ exitCode: 0, log: expect.stringContaining('3 levels') })
  const { clock, advance } = createManualClock()
  const server = await startLocalServer({ ...clock, dataRoot })
  expect(server.choosePath.start().status).toBe('ok')
  const page = await server.openOverlay('/choose-your-path', {}, page =>
    page.clock.setFixedTime(clock.wallNow()),
  )
  await page.getByAltText('Two mysterious doors').waitFor()
  advance(30_850)
  const positionOf = (video: HTMLVideoElement) => video.currentTime
  await expect.poll(() => page.locator('video').evaluate(positionOf)).toBeGreaterThan(0.5)
  await expect.poll(() => server.choosePath.getState()).toMatchObject({ phase: 'idle', usedLevels: 1 })
})

function createFolder(...names: string[]): string {
  const folder = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'media-'))
  for (const kind of ['doors', 'levels']) mkdirSync(join(folder, kind))
  for (const name of names) writeFileSync(join(folder, name), name)
  return folder
}

test('what Windows keeps in a folder of pictures is no picture', async () => {
  const folder = createFolder(
    'doors/hall.png',
    'doors/desktop.ini',
    'levels/cave.mp4',
    'levels/Thumbs.db',
    'intro.mp3',
  )
  const outcome = await installPack(createDataRoot(), folder)
  expect(outcome).toEqual({ exitCode: 0, log: expect.stringContaining('ready — 1 levels') })
})

test.each([
  ['an unknown type', ['doors/hall.gif', 'levels/cave.mp4', 'intro.mp3'], 'Invalid door filename: /'],
  ['no sound', ['doors/hall.png', 'levels/cave.mp4'], 'There must be a sound called "intro" in /'],
  ['one name twice', ['doors/a.png', 'doors/A.png', 'levels/a.mp4', 'intro.ogg'], 'Duplicate pack asset'],
])('a folder with %s is refused', async (_, names, reason) => {
  const outcome = await installPack(createDataRoot(), createFolder(...names))
  expect(outcome).toEqual({ exitCode: 1, log: expect.stringContaining(`No pack was installed. ${reason}`) })
})
