/**
 * Draws the window icon and the picture of the logo from its SVG. Run `npm run art` after the drawing
 * changes. Operating systems take no SVG for a window.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { openSvgPainter } from './svg-painter.ts'

const FOLDER = join(import.meta.dirname, '..', '..', 'app', 'ui')
const ICON_SIZES = [16, 32, 48, 256]

const painter = await openSvgPainter()
const draw = (size: number) => painter.draw(join(FOLDER, 'zintra-logo.svg'), size)

writeFileSync(join(FOLDER, 'zintra-logo.png'), await draw(256))

// An icon file is a directory of pictures: a 6-byte head, 16 bytes an entry, then the PNGs themselves.
const pictures: Buffer[] = []
for (const size of ICON_SIZES) pictures.push(await draw(size))
const directory = Buffer.alloc(6 + 16 * pictures.length)
directory.writeUInt16LE(1, 2)
directory.writeUInt16LE(pictures.length, 4)
let offset = directory.length
for (const [index, picture] of pictures.entries()) {
  const entry = 6 + 16 * index
  const size = ICON_SIZES[index]! % 256
  directory.writeUInt8(size, entry)
  directory.writeUInt8(size, entry + 1)
  directory.writeUInt16LE(1, entry + 4)
  directory.writeUInt16LE(32, entry + 6)
  directory.writeUInt32LE(picture.length, entry + 8)
  directory.writeUInt32LE(offset, entry + 12)
  offset += picture.length
}
writeFileSync(join(FOLDER, 'zintra-logo.ico'), Buffer.concat([directory, ...pictures]))
await painter.close()
