/** Protobuf by field number, so that the room shares no schema with the client that it tests. */

type Value = number | bigint | boolean | string | Uint8Array | Fields
export interface Fields {
  [number: number]: Value | Value[] | undefined
}

function varint(value: number | bigint | boolean): number[] {
  const bytes = []
  let rest = BigInt(value)
  while (rest >= 0x80n) {
    bytes.push(Number(rest % 0x80n) + 0x80)
    rest /= 0x80n
  }
  return [...bytes, Number(rest)]
}

function encodeField(number: number, value: Value): Uint8Array[] {
  if (typeof value !== 'string' && typeof value !== 'object') {
    return [Uint8Array.of(...varint(number << 3), ...varint(value))]
  }
  const bytes = typeof value === 'string' || value instanceof Uint8Array ? Buffer.from(value) : encode(value)
  return [Uint8Array.of(...varint((number << 3) | 2), ...varint(bytes.length)), bytes]
}

/** A list is a repeated field, a record a message within the message. */
export function encode(fields: Fields): Buffer {
  const entries: Array<[string, Fields[number]]> = Object.entries(fields)
  const parts = entries.flatMap(([number, values = []]) =>
    (Array.isArray(values) ? values : [values]).flatMap(value => encodeField(Number(number), value)),
  )
  return Buffer.concat(parts)
}
