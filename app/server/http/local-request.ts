import type { Request } from 'express'

const LOOPBACK = new Set(['127.0.0.1', '::1', '::ffff:127.0.0.1'])

/** Judged by the connection alone: headers say whatever the caller likes. */
export function isLocalRequest(request: Request): boolean {
  return LOOPBACK.has(request.socket.remoteAddress ?? '')
}
