import { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'

export function createStreamerCardRouter({ rankCards }: Pick<Engines, 'rankCards'>): Router {
  const router = Router()

  answer(router, 'GET /streamer-card', () => ({ card: rankCards.getCard() }))

  answer(router, 'POST /streamer-card', body => {
    if (!rankCards.publish(body)) throw new Refusal(400, 'That is not a valid rank card')
    return { status: 'ok' }
  })

  return router
}
