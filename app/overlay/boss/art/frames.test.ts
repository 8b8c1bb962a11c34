import { beforeAll, expect, test } from 'vitest'
import { openPage } from '#test/browser.ts'
import { addBossParts } from '#test/features/boss-stage.ts'
import { BOSS_MANIFEST, type ClipName } from '../sprites/manifest.ts'

/** Paints every frame there is, and measures it. */
async function measureFrames() {
  const page = await openPage('about:blank')
  await addBossParts(page)
  return page.evaluate(sets => {
    const { characterFrames, spawnFrames, hitFrames, critFrames, FRAME_SIZE: size } = bossParts
    const frames = [
      ...sets.flatMap(set => Object.keys(set.clips).flatMap(clip => characterFrames(set, clip as ClipName))),
      ...sets.flatMap(set => spawnFrames(set, set.clips.run ? 'run' : 'walk')),
      ...Array.from({ length: 10 }, (_, index) => hitFrames(index + 1)).flat(),
      ...critFrames(),
    ]
    const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size })
    const context = canvas.getContext('2d', { willReadFrequently: true })!
    context.lineJoin = 'round'
    context.lineCap = 'round'
    return frames.map(({ name, draw }) => {
      context.clearRect(0, 0, size, size)
      draw(context)
      const pixels = new Uint32Array(context.getImageData(0, 0, size, size).data.buffer)
      const frame = { name, hash: 0, top: size, margin: size, silhouette: [] as number[] }
      for (let index = 0; index < pixels.length; index++) {
        const pixel = pixels[index]!
        if (pixel === 0) continue
        const x = index % size
        const y = (index - x) / size
        frame.hash = (Math.imul(frame.hash, 31) + pixel + index) | 0
        frame.top = Math.min(frame.top, y)
        frame.margin = Math.min(frame.margin, x, y, size - 1 - x, size - 1 - y)
        if (name.endsWith('idle/000') && x % 4 === 0 && y % 4 === 0) frame.silhouette.push(index)
      }
      return frame
    })
  }, BOSS_MANIFEST)
}

let frames: Awaited<ReturnType<typeof measureFrames>>
const clip = (folder: string) => frames.filter(({ name }) => name.startsWith(`${folder}/`))

beforeAll(async () => {
  frames = await measureFrames()
})

test('no frame is empty or reaches the edge', () => {
  const faulty = frames.filter(({ hash, margin }) => hash === 0 || margin < 1)
  expect(faulty.map(({ name }) => name)).toEqual([])
})

test.each(BOSS_MANIFEST)('$id moves in every clip, and ends on the ground', ({ id, clips }) => {
  for (const [name, count] of Object.entries({ ...clips, spawn: clips.run ?? clips.walk! })) {
    const hashes = clip(`${id}/${name}`).map(({ hash }) => hash)
    expect(hashes, name).toHaveLength(count)
    expect(new Set(hashes).size, name).toBeGreaterThanOrEqual(count / 2)
  }
  expect(clip(`${id}/dying`).at(-1)!.top).toBeGreaterThan(clip(`${id}/idle`)[0]!.top + 40)
})

test('no two bosses share a silhouette, and no two hits a picture', () => {
  const standing = BOSS_MANIFEST.map(({ id }) => clip(`${id}/idle`)[0]!)
  for (const [index, one] of standing.entries()) {
    for (const other of standing.slice(index + 1)) {
      const either = new Set([...one.silhouette, ...other.silhouette]).size
      const both = one.silhouette.length + other.silhouette.length - either
      expect(both / either, `${one.name} and ${other.name}`).toBeLessThan(0.85)
    }
  }
  const hits = clip('slash').filter(({ name }) => name.endsWith('/001'))
  expect(new Set(hits.map(({ hash }) => hash)).size).toBe(11)
})
