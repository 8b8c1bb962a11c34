/**
 * Draws the pictures that overlays load from `/images/` and `/img/`. Run `npm run art` after one of their
 * drawings changes.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { DOORS_PREVIEW } from '#contracts/features/choose-path.ts'
import { openSvgPainter } from './svg-painter.ts'

const OVERLAY = join(import.meta.dirname, '..', '..', 'app', 'overlay')

/** At least twice the size at which each shows. */
const PICTURES = [
  ['gift-box', 'gift-coin', 400],
  ['boss-battle', 'battle/boss-battle-logo', 574],
  ['coin', 'tiktok-coin', 96],
  ['medal-gold', 'leaderboards/1st', 150],
  ['medal-silver', 'leaderboards/2nd', 150],
  ['medal-bronze', 'leaderboards/3rd', 150],
  ['crown', 'leaderboards/Crown', 122],
  ['portraits/fox', 'portraits/1', 96],
  ['portraits/frog', 'portraits/2', 96],
  ['portraits/panda', 'portraits/3', 96],
  ['themes/car-ball', 'themes/rocket-league', 480, 270],
  ['themes/drop-zone', 'themes/apex-legends', 480, 270],
  ['themes/target-range', 'themes/valorant', 480, 270],
  ['themes/field-camp', 'themes/call-of-duty', 480, 270],
  ['themes/scrap-walker', 'themes/arc-raiders', 480, 270],
] as const

const painter = await openSvgPainter()
for (const [drawing, name, width, height] of PICTURES) {
  const file = join(OVERLAY, 'public', 'images', `${name}.png`)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, await painter.draw(join(OVERLAY, 'shared', 'art', `${drawing}.svg`), width, height))
}
const doors = await painter.draw(join(OVERLAY, 'shared', 'art', 'doors.svg'), 1080)
writeFileSync(join(OVERLAY, 'public', DOORS_PREVIEW), await painter.toWebp(doors))
await painter.close()
