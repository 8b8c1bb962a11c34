import { gunzipSync } from 'node:zlib'
import type { ProtoMessageFetchResult } from 'tiktok-live-connector'
import type { ClientLibrary } from '../live-client.ts'

/** A few kilobytes can unzip to gigabytes. */
const MAX_UNZIPPED_BYTES = 16 * 1024 * 1024

export interface PushFrame {
  logId: string
  result: ProtoMessageFetchResult
  /** Those that the schema knows. */
  messages: Array<{ type: string; data: unknown }>
  hasBrokenMessage: boolean
}

/**
 * Throws for a frame that can't be read; null: it is not one that carries messages. The library's own decoder unzips
 * on other threads, where a small frame overtakes the large one before it.
 */
export function decodePushFrame({ deserializeMessage }: ClientLibrary, bytes: Uint8Array): PushFrame | null {
  const buffer = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length)
  const { logId, payload, payloadEncoding, payloadType } = deserializeMessage('WebcastPushFrame', buffer)
  if (!payloadType) throw new Error('Not a push frame')
  if (payloadEncoding !== 'pb' || payloadType !== 'msg') return null

  const isZipped = payload[0] === 0x1f && payload[1] === 0x8b
  const plain = isZipped ? gunzipSync(payload, { maxOutputLength: MAX_UNZIPPED_BYTES }) : Buffer.from(payload)
  const result = deserializeMessage('ProtoMessageFetchResult', plain)
  return {
    logId,
    result,
    messages: result.messages.flatMap(message => message.decodedData ?? []),
    hasBrokenMessage: result.messages.some(message => message.decodeError),
  }
}
