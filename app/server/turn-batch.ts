const FINAL_TEXT_FRAME = 0x81

/** As a server puts a text on a WebSocket: its length in as few bytes as will do, and then itself. */
function textFrame(text: string): Buffer {
  const length = Buffer.byteLength(text)
  const headerLength = length < 126 ? 2 : length < 65_536 ? 4 : 10
  const frame = Buffer.allocUnsafe(headerLength + length)
  frame[0] = FINAL_TEXT_FRAME
  frame[1] = headerLength === 2 ? length : headerLength === 4 ? 126 : 127
  if (headerLength === 4) frame.writeUInt16BE(length, 2)
  if (headerLength === 10) frame.writeBigUInt64BE(BigInt(length), 2)
  frame.write(text, headerLength)
  return frame
}

/**
 * What all listeners are told in one turn of the event loop, encoded once and ready to be written to each WebSocket at
 * once. A busy room brings a dozen messages a turn. Written one by one, the calls to the system would be most of what
 * an event costs.
 */
export function createTurnBatch(write: (frames: Buffer, texts: string[]) => void) {
  let texts: string[] = []

  /** At the end of the turn by itself. Earlier for whatever must not overtake the batch. */
  function flush(): void {
    const batch = texts
    texts = []
    if (batch.length > 0) write(Buffer.concat(batch.map(textFrame)), batch)
  }

  return {
    flush,
    add(text: string): void {
      if (texts.length === 0) setImmediate(flush)
      texts.push(text)
    },
  }
}
