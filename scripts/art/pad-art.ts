/** Writes the pictures of the three pads. Run `npm run art` after a drawing or a box changes. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONTROLLERS } from '#contracts/controller/controllers.ts'
import { render } from './pad-art/drawing.ts'
import { ps4Drawings } from './pad-art/ps4.ts'
import { ps5Drawings, ps5Outlines } from './pad-art/ps5.ts'
import { xboxDrawings } from './pad-art/xbox.ts'

/**
 * Keyed by controller id, then by stock asset id. The loop below finds drawings by exactly these
 * keys, and an asset without a drawing makes render throw.
 */
const DRAWINGS = { ps5: ps5Drawings, ps4: ps4Drawings, xbox: xboxDrawings }

/**
 * A leading slash in the address is just another separator to join, so the file still lands under
 * the public folder.
 */
function write(address: string, picture: string): void {
  const file = join(import.meta.dirname, '..', '..', 'app', 'overlay', 'public', address)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, picture)
}

for (const { id: type, layout } of Object.values(CONTROLLERS)) {
  // The asset serves as the box that becomes the picture's viewBox.
  for (const [id, asset] of Object.entries(layout.runtime.stockAssets))
    write(asset.href, render(asset, DRAWINGS[type][id]!))
}
for (const [name, picture] of Object.entries(ps5Outlines))
  write(`/images/controllers/ps5/outline/${name}.svg`, picture)
