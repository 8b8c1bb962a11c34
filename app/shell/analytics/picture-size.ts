type Size = [width: number, height: number]

/** All of C0 to CF begin a frame, but these. */
const NOT_A_FRAME = [0xc4, 0xc8, 0xcc]

function jpegSize(bytes: Buffer): Size | null {
  let at = 2
  while (bytes[at] === 0xff) {
    const marker = bytes.readUInt8(at + 1)
    if (marker >> 4 === 0xc && !NOT_A_FRAME.includes(marker))
      return [bytes.readUInt16BE(at + 7), bytes.readUInt16BE(at + 5)]
    at += marker === 0xff ? 1 : 2 + bytes.readUInt16BE(at + 2)
  }
  return null
}

function losslessWebpSize(bytes: Buffer): Size {
  const bits = bytes.readUInt32LE(21)
  return [(bits & 0x3fff) + 1, ((bits >> 14) & 0x3fff) + 1]
}

const FORMATS: Array<[start: RegExp, read: (bytes: Buffer) => Size | null]> = [
  [/^\x89PNG.{8}IHDR/s, bytes => [bytes.readUInt32BE(16), bytes.readUInt32BE(20)]],
  [/^\xff\xd8/, jpegSize],
  [/^GIF8[79]a/, bytes => [bytes.readUInt16LE(6), bytes.readUInt16LE(8)]],
  [/^RIFF.{4}WEBPVP8 /s, bytes => [bytes.readUInt16LE(26) & 0x3fff, bytes.readUInt16LE(28) & 0x3fff]],
  [/^RIFF.{4}WEBPVP8L/s, losslessWebpSize],
  [/^RIFF.{4}WEBPVP8X/s, bytes => [bytes.readUIntLE(24, 3) + 1, bytes.readUIntLE(27, 3) + 1]],
]

/** What the header says. Null for anything but a raster picture; throws for a header that is cut off. */
export function pictureSize(bytes: Buffer): Size | null {
  const start = bytes.toString('latin1', 0, 16)
  const [, read] = FORMATS.find(([pattern]) => pattern.test(start)) ?? []
  return read?.(bytes) ?? null
}
