import { join } from 'node:path'
import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import type * as frames from '#overlay/boss/art/frames.ts'
import type * as sounds from '#overlay/boss/sounds.ts'
import type * as sprites from '#overlay/boss/sprites/boss-sprites.ts'

declare global {
  const bossParts: typeof frames & typeof sounds & typeof sprites
}

const PARTS = ['art/frames', 'sounds', 'sprites/boss-sprites']

/** Gives a page the boss overlay's art, sprites and sounds as `bossParts`, without the overlay around them. */
export async function addBossParts(page: Page): Promise<void> {
  const contents = PARTS.map(part => `export * from './${part}.ts'`).join('\n')
  const resolveDir = join(import.meta.dirname, '..', '..', 'app', 'overlay', 'boss')
  const { outputFiles } = await build({
    stdin: { contents, resolveDir },
    bundle: true,
    globalName: 'bossParts',
    write: false,
  })
  await page.addScriptTag({ content: outputFiles[0]!.text })
}
