import express, { type RequestHandler, Router } from 'express'
import { OVERLAY_PAGE_ROUTES } from '#contracts/overlay-address.ts'
import { OVERLAY_DIR } from '#core/paths.ts'

/** Without redirects: a folder of pictures that bears an overlay's name must not take over its address. */
export const serveOverlayFiles = express.static(OVERLAY_DIR, {
  redirect: false,
  // Our windows show these fonts too, and a browser asks for a font without the key.
  setHeaders(response, path) {
    if (path.endsWith('.woff2')) response.setHeader('access-control-allow-origin', '*')
  },
})

export function answerPage(page: string): RequestHandler {
  return (_request, response) => response.sendFile(`${page}.html`, { root: OVERLAY_DIR })
}

/** The addresses that streamers paste into their broadcasting software. */
export function createOverlayPagesRouter(): Router {
  const router = Router()
  router.get('/', answerPage('index'))
  for (const [path, page] of OVERLAY_PAGE_ROUTES) router.get(path, answerPage(page))
  return router
}
