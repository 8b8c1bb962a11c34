import type { Request, Response, Router } from 'express'
import { type AnswerOf, type ParamOf, Refusal, type Route, splitRoute } from '#contracts/api.ts'
import { isValidationError } from '#contracts/settings/validation-error.ts'
import { readJsonBody } from './json-body.ts'

/** Anybody on this machine may call, so the input is not what the contract promises until the route has read it. */
type Handler<Name extends Route> = (
  input: Name extends `GET ${string}` ? Record<string, unknown> : unknown,
  request: Request<Record<ParamOf<Name>, string>, unknown, unknown>,
  response: Pick<Response, 'set' | 'status'>,
) => AnswerOf<Name> | Promise<AnswerOf<Name>>

/**
 * Serves a route of the contract with what the handler returns. To say no it throws a `Refusal`; settings that can't
 * be taken are a 400 by themselves. A route that takes larger bodies puts a parser of its own before this.
 */
export function answer<Name extends Route>(router: Router, route: Name, handler: Handler<Name>): void {
  const [method, path] = splitRoute(route)
  const verb = method.toLowerCase() as Lowercase<typeof method>
  const handle = handler as (input: unknown, request: unknown, response: Response) => unknown

  router[verb](path, readJsonBody, async (request, response) => {
    try {
      response.json(await handle(method === 'GET' ? request.query : request.body, request, response))
    } catch (error) {
      const refusal = isValidationError(error) ? new Refusal(400, error.message || 'Invalid settings') : error
      if (!(refusal instanceof Refusal)) throw error
      response.status(refusal.status).json({ error: refusal.message, ...refusal.fields })
    }
  })
}
