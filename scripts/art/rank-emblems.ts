/**
 * Draws the emblems under `/ranks/`. Run `npm run art` after a ladder or a drawing changes;
 * `node scripts/art/rank-emblems.ts contact-sheet.html` shows all of them on one page as well.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { followRankSystems, ranksOf, UNRANKED } from '#contracts/ranks/ladders.ts'
import { FOLLOW_REVEAL_GAMES } from '#contracts/settings/follow-reveal.ts'
import { drawEmblem } from './rank-emblems/draw-emblem.ts'
import { FAMILIES } from './rank-emblems/families.ts'
import { openSvgPainter } from './svg-painter.ts'

const PICKER_SIZE = 128

const fileOf = (address: string) => join(import.meta.dirname, '..', '..', 'app', 'overlay', 'public', address)

/**
 * Overwrites whatever is there and creates missing folders first, so a new game needs no
 * preparation.
 */
function save(address: string, contents: string | Buffer): void {
  mkdirSync(dirname(fileOf(address)), { recursive: true })
  writeFileSync(fileOf(address), contents)
}

/**
 * One painter serves all games and is closed only after the last has been drawn.
 */
const painter = await openSvgPainter()
const rows: string[] = []
for (const game of FOLLOW_REVEAL_GAMES) {
  const ranks = ranksOf(game)
  // The position in the ladder decides the decoration, so ranks must be listed from lowest to
  // highest.
  for (const [index, { icon, color }] of ranks.entries())
    save(icon, drawEmblem(FAMILIES[game], color, index, ranks.length))
  const { icon } = followRankSystems[game]
  // The painter is given a path on disk, so this follows the loop that saves the SVGs. The pattern
  // swaps only the extension: a name ending in .webp becomes one ending in .svg.
  const png = await painter.draw(fileOf(icon.replace(/\w+$/, 'svg')), PICKER_SIZE)
  save(icon, icon.endsWith('.webp') ? await painter.toWebp(png) : png)
  rows.push(ranks.map(rank => `<img width="160" src="${fileOf(rank.icon)}">`).join(''))
}
await painter.close()

const dash = { sign: 'M-17-5H17V5H-17Z', shade: 'M-17 1H17V5H-17Z' }
// Index 0 gives it no plumes, and the spread replaces the family's sign and shade with the dash.
save(UNRANKED.icon, drawEmblem({ ...FAMILIES.rl, ...dash }, UNRANKED.color, 0, ranksOf('rl').length))

const [sheet] = process.argv.slice(2)
if (sheet) writeFileSync(sheet, `<body style="background:#3a3350">${rows.join('<br>')}`)
