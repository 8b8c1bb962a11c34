/**
 * A contact sheet of the bosses, for whoever draws them: `node scripts/art/boss-sheet.ts sheet.png idle:0 dying:14`
 * shows those frames of every set, and `slash:2` that frame of every hit effect.
 */
import { join } from 'node:path'
import { buildSync } from 'esbuild'
import { chromium } from 'playwright-core'
import { findBrowser } from '#desktop/find-browser.mjs'

const [path = 'bosses.png', ...wanted] = process.argv.slice(2)

const SHEET = `
  import { characterFrames, critFrames, hitFrames } from './art/frames.ts'
  import { BOSS_MANIFEST, SLASH_HIT_COUNTS } from './sprites/manifest.ts'
  import { createSurface } from './sprites/surface.ts'

  const BACKDROPS = ['#fff', '#000', '#5d8aa8']
  for (const wish of ${JSON.stringify(wanted.length ? wanted : ['idle:0'])}) {
    const [clip, index] = wish.split(':')
    const clips = clip === 'slash'
      ? [critFrames(), ...SLASH_HIT_COUNTS.map((_, variant) => hitFrames(variant + 1))]
      : BOSS_MANIFEST.map(set => characterFrames(set, clip))
    for (const frame of clips.flatMap(frames => frames[index] ?? [])) {
      const canvas = document.body.appendChild(document.createElement('canvas'))
      canvas.style.background = BACKDROPS[document.body.children.length % 3]
      createSurface(canvas)(frame)
    }
  }`

const resolveDir = join(import.meta.dirname, '..', '..', 'app', 'overlay', 'boss')
const { outputFiles } = buildSync({ stdin: { contents: SHEET, resolveDir }, bundle: true, write: false })
const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage({ viewport: { width: 5 * 350, height: 350 } })
await page.setContent('<style>body{margin:0}canvas{float:left;width:350px}</style><body>')
await page.addScriptTag({ content: outputFiles[0]!.text })
await page.screenshot({ path, fullPage: true })
await browser.close()
