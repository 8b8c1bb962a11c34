const ID3_HEADER_BYTES = 10
const ID3_FOOTER_FLAG = 0x10

/** A reply that is labelled as audio can still be an error page. */
export function looksLikeMp3(bytes: Buffer): boolean {
  if (bytes.toString('latin1', 0, 3) !== 'ID3') return hasMpegFrameAt(bytes, 0)
  if (bytes.length < ID3_HEADER_BYTES) return false

  // The tag's size is written with seven bits to the byte.
  const digits = bytes.subarray(6, ID3_HEADER_BYTES)
  if (digits.some(digit => digit >= 0x80)) return false
  const size = digits.reduce((sum, digit) => sum * 0x80 + digit, 0)
  const footer = bytes.readUInt8(5) & ID3_FOOTER_FLAG ? ID3_HEADER_BYTES : 0
  return hasMpegFrameAt(bytes, ID3_HEADER_BYTES + size + footer)
}

function hasMpegFrameAt(bytes: Buffer, offset: number): boolean {
  if (bytes.length < offset + 4) return false
  const header = bytes.readUInt32BE(offset)
  const sync = header >>> 21
  const version = (header >>> 19) & 3
  const layer = (header >>> 17) & 3
  const bitrate = (header >>> 12) & 15
  const sampleRate = (header >>> 10) & 3
  return sync === 0x7ff && version !== 1 && layer !== 0 && bitrate !== 0 && bitrate !== 15 && sampleRate !== 3
}
