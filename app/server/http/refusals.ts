import type { ErrorRequestHandler, RequestHandler } from 'express'
import { Refusal } from '#contracts/api.ts'
import { isLocalRequest } from './local-request.ts'

export const localOnly: RequestHandler = (request, response, next) => {
  if (isLocalRequest(request)) next()
  else response.status(403).json({ error: 'Localhost only' })
}

/** The streamer gets one plain sentence for whatever goes wrong, now or later, and the log gets the cause. */
export function orRefuse<Result>(refusal: Refusal, work: () => Result): Result {
  function refuse(error: unknown): never {
    if (error instanceof Refusal) throw error
    console.warn(`[routes] ${refusal.message} Cause: ${(error as Error).message}`)
    throw refusal
  }
  try {
    const result = work()
    return result instanceof Promise ? (result.catch(refuse) as Result) : result
  } catch (error) {
    return refuse(error)
  }
}

/** For routes that don't go through `answer`. */
export const answerRefusal: ErrorRequestHandler = (error, _request, response, next) => {
  if (error instanceof Refusal) response.status(error.status).json({ error: error.message })
  else next(error)
}
