import type { Request, RequestHandler } from 'express'
import { OVERLAY_HOST_NAME } from '../../contracts/overlay-address.ts'
import { isLocalRequest } from './local-request.ts'

const OWN_NAMES = ['localhost', '127.0.0.1', OVERLAY_HOST_NAME]
const CHANGING_METHODS = new Set(['POST', 'PUT', 'PATCH', 'DELETE'])

/** This server's names with its port, as browsers write them: they leave port 80 out. */
function ownHosts({ socket }: Request): string[] {
  const suffix = socket.localPort === 80 ? '' : `:${socket.localPort}`
  return OWN_NAMES.map(name => name + suffix)
}

/** Keeps out web sites that let their own name resolve to this machine in order to read from us. */
export const validateHostHeader: RequestHandler = (request, response, next) => {
  if (ownHosts(request).includes(request.headers.host ?? '')) next()
  else response.status(403).type('text').send('Forbidden')
}

/**
 * A web site that is open in the streamer's browser calls from the loopback as well; what gives it away is its
 * Origin. Our own windows are file pages, whose Origin is "null" or no web address.
 */
function comesFromWebSite(request: Request): boolean {
  const { origin = '' } = request.headers
  return /^https?:/i.test(origin) && !ownHosts(request).some(host => origin === `http://${host}`)
}

/** Stands before all routers, so that no route that changes something can forget it. */
export const refuseForeignChanges: RequestHandler = (request, response, next) => {
  const refused =
    CHANGING_METHODS.has(request.method) && (!isLocalRequest(request) || comesFromWebSite(request))
  if (refused) response.status(403).json({ error: 'Localhost only' })
  else next()
}
