import { randomBytes, timingSafeEqual } from 'node:crypto'
import type { Request } from 'express'
import { WINDOW_KEY_HEADER } from '#contracts/window-key.ts'

/**
 * Our windows are file pages, and their Origin "null" is one that any web site can send. This tells them apart. It
 * is new with each start, and belongs in no log, in nothing that pages are sent and in no overlay's address.
 */
export const WINDOW_KEY = randomBytes(24).toString('hex')

/** What a page of our windows finds in its address. */
export const windowQuery = (port: number) => ({ port: String(port), key: WINDOW_KEY })

export function isWindowKey(text = ''): boolean {
  const offered = Buffer.from(text)
  return offered.length === WINDOW_KEY.length && timingSafeEqual(offered, Buffer.from(WINDOW_KEY))
}

export const holdsWindowKey = (request: Request) => isWindowKey(request.get(WINDOW_KEY_HEADER))
