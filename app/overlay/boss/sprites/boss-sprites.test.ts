import { expect, test } from 'vitest'
import { openPage, pauseClock } from '#test/browser.ts'
import { addBossParts } from '#test/features/boss-stage.ts'
import type { BossSprites } from './boss-sprites.ts'

/** What to do, how many milliseconds to let pass, and the frame that is then in view. */
type Step = [
  action: Exclude<keyof BossSprites, 'playSlash'> | `lock ${string}` | null,
  wait: number,
  frame: string,
]

async function openStage() {
  const page = await openPage('about:blank')
  await page.setContent('<div><canvas id="sprite"></canvas><canvas id="slash"></canvas></div>')
  await pauseClock(page)
  await addBossParts(page)
  const sprites = await page.evaluateHandle(() => {
    const [sprite, slash] = document.querySelectorAll('canvas')
    const box = document.querySelector('div')!
    return bossParts.createBossSprites({
      box,
      sprite: sprite!,
      slash: slash!,
      readCharacter: () => document.title,
    })
  })
  return { page, sprites }
}

test.each<[string, Step[]]>([
  [
    'a boss runs in, idles in a loop, flinches, and stays down',
    [
      ['spawnCharacter', 820, 'golem/spawn/011'],
      [null, 60, 'golem/idle/000'],
      [null, 1900, 'golem/idle/001'],
      ['playHurt', 720, 'golem/hurt/011'],
      [null, 60, 'golem/idle/000'],
      ['playDying', 5000, 'golem/dying/014'],
      ['spawnCharacter', 0, 'skeleton/spawn/000'],
    ],
  ],
  [
    'the dying neither flinch nor escape',
    [
      ['playDying', 0, 'golem/dying/000'],
      ['playHurt', 0, 'golem/dying/000'],
      ['playEscape', 2000, 'golem/dying/014'],
    ],
  ],
  [
    'an escape ignores hits, and ends by itself',
    [
      ['playEscape', 0, 'golem/run/000'],
      ['playHurt', 3000, 'golem/run/001'],
      ['playHurt', 0, 'golem/hurt/000'],
    ],
  ],
  [
    'the end of an escape does not stop the next boss',
    [
      ['playEscape', 530, 'golem/run/007'],
      ['spawnCharacter', 1000, 'golem/idle/001'],
    ],
  ],
  [
    'a lock takes an idle boss at once, and waits for any other',
    [
      ['lock satyr', 0, 'satyr/idle/000'],
      ['playHurt', 0, 'satyr/hurt/000'],
      ['lock orc', 780, 'satyr/idle/000'],
      ['playEscape', 0, 'satyr/walk/000'],
      ['spawnCharacter', 0, 'orc/spawn/000'],
      ['playEscape', 0, 'orc/run/000'],
    ],
  ],
  [
    'a stop keeps the frame in view',
    [
      ['spawnCharacter', 250, 'golem/spawn/003'],
      ['stop', 3000, 'golem/spawn/003'],
    ],
  ],
])('%s', async (_name, steps) => {
  const { page, sprites } = await openStage()
  for (const [action, wait, frame] of steps) {
    await sprites.evaluate((sprites, action) => {
      if (!action) return
      if (!action.startsWith('lock ')) return sprites[action as 'stop']()
      document.title = action.slice('lock '.length)
      sprites.applyLock()
    }, action)
    await page.clock.runFor(wait)
    expect(await page.getAttribute('#sprite', 'data-frame')).toBe(frame)
  }
})

test('an escape leaves the page, and a spawn brings the box back at once', async () => {
  const { page, sprites } = await openStage()
  const left = async () => (await page.locator('div').boundingBox())!.x
  const home = await left()
  await sprites.evaluate(sprites => sprites.playEscape())
  await expect.poll(left).toBeGreaterThan(page.viewportSize()!.width)
  await sprites.evaluate(sprites => sprites.spawnCharacter())
  expect(await left()).toBe(home)
})

test('a slash shows for as long as it plays', async () => {
  const { page, sprites } = await openStage()
  await sprites.evaluate(sprites => sprites.playSlash(true))
  await page.clock.runFor(640)
  expect(await page.getAttribute('#slash', 'data-frame')).toBe('slash/crit/011')
  expect(await page.isVisible('#slash')).toBe(true)
  await page.clock.runFor(60)
  expect(await page.isVisible('#slash')).toBe(false)
})
