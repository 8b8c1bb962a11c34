import express, { type RequestHandler } from 'express'
import { Refusal } from '#contracts/api.ts'
import { recordOf } from '#contracts/readers.ts'
import { safeId } from '#core/creator/validate.ts'
import { orRefuse } from '../../http/refusals.ts'

/** A body that is too large or no JSON gets the route's own sentence. */
export function readJsonUpTo(limit: string, invalid: string): RequestHandler {
  const readJson = express.json({ limit })
  return (request, response, next) =>
    readJson(request, response, error => next(error && new Refusal(400, invalid)))
}

/** Undefined unless the body holds this member and no other. */
export function onlyMember(body: unknown, name: string): unknown {
  const fields = recordOf(body)
  return Object.keys(fields).length === 1 ? fields[name] : undefined
}

export function orSay<Value>(value: Value | null | undefined, status: number, error: string): Value {
  if (!value) throw new Refusal(status, error)
  return value
}

export const readId = (value: string, invalid: string): string => orSay(safeId(value), 400, invalid)

/** What the database says of a failure stays in the log. */
export function orFail<Result>(error: string, work: () => Result): Result {
  return orRefuse(new Refusal(500, error), work)
}
