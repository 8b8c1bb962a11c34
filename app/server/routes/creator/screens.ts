import type { Socket } from 'node:net'
import type { Router } from 'express'
import {
  type CreatorScreen,
  SCREEN_LIMIT_MESSAGE,
  type ScreenWithUrl,
  screenViewPath,
} from '#contracts/features/creator.ts'
import { OVERLAY_HOST_NAME } from '#contracts/overlay-address.ts'
import type { Creator } from '#core/creator/creator.ts'
import { cleanName } from '#core/creator/validate.ts'
import { answer } from '../../http/answer.ts'
import { answerPage } from '../../http/overlay-pages.ts'
import { onlyMember, orFail, orSay, readId, readJsonUpTo } from './requests.ts'

const INVALID = 'Invalid screen'
const INVALID_ASSIGNMENT = 'Invalid assignment'
const NOT_FOUND = 'Screen not found'
const NOT_SAVED = 'Could not save screen'

const readName = (body: unknown) => orSay(cleanName(onlyMember(body, 'name')), 400, INVALID)

/** With the port in use, which is the one that the request came in by. */
function withUrl(screen: CreatorScreen, { localPort }: Socket): ScreenWithUrl {
  return { ...screen, url: `http://${OVERLAY_HOST_NAME}:${localPort}${screenViewPath(screen.slug)}` }
}

/** What the broadcasting software asks for. The page finds out by itself whether its Screen exists. */
export function addScreenPageRoutes(router: Router, { screens }: Creator): void {
  router.get(screenViewPath(':slug'), answerPage('creator-screen'))
  answer(router, 'GET /creator/screens/:slug/render-data', (_query, { params }) =>
    orFail('Could not load screen', () => orSay(screens.getRenderData(params.slug), 404, NOT_FOUND)),
  )
}

export function addScreenRoutes(router: Router, { screens }: Creator): void {
  const readBody = readJsonUpTo('16kb', INVALID)

  answer(router, 'GET /creator/screens', (_query, { socket }) =>
    orFail('Could not load screens', () => ({
      screens: screens.listScreens().map(screen => withUrl(screen, socket)),
    })),
  )

  router.post('/creator/screens', readBody)
  answer(router, 'POST /creator/screens', (body, { socket }) =>
    orFail(NOT_SAVED, () => {
      const screen = orSay(screens.createScreen(readName(body)), 409, SCREEN_LIMIT_MESSAGE)
      return { screen: withUrl(screen, socket) }
    }),
  )

  router.patch('/creator/screens/:id', readBody)
  answer(router, 'PATCH /creator/screens/:id', (body, { params, socket }) =>
    orFail(NOT_SAVED, () => {
      const screen = screens.renameScreen(readId(params.id, INVALID), readName(body))
      return { screen: withUrl(orSay(screen, 404, NOT_FOUND), socket) }
    }),
  )

  answer(router, 'DELETE /creator/screens/:id', (_body, { params }) => {
    orFail('Could not delete screen', () => screens.deleteScreen(readId(params.id, INVALID)))
    return { status: 'ok' as const }
  })

  const readPair = ({ id, overlayId }: Record<'id' | 'overlayId', string>) =>
    [readId(id, INVALID_ASSIGNMENT), readId(overlayId, INVALID_ASSIGNMENT)] as const

  answer(router, 'PUT /creator/screens/:id/overlays/:overlayId', (_body, { params, socket }) => {
    const screen = orFail('Could not assign overlay', () => screens.assignOverlay(...readPair(params)))
    return { screen: withUrl(orSay(screen, 404, 'Assignment target not found'), socket) }
  })

  answer(router, 'DELETE /creator/screens/:id/overlays/:overlayId', (_body, { params }) => {
    orFail('Could not unassign overlay', () => screens.unassignOverlay(...readPair(params)))
    return { status: 'ok' as const }
  })
}
