import { STATUS_CODES } from 'node:http'
import express, { type ErrorRequestHandler } from 'express'

/** Room for the largest settings section, 200 alert rules with every field filled. */
export const readJsonBody = express.json({ limit: '1mb' })

const REFUSALS: Record<string, string> = {
  'entity.parse.failed': 'Invalid JSON',
  'entity.too.large': 'Request body too large',
}

/** Pages show the `error` of an answer, so a request that fails before or outside its route carries one too. */
export const answerError: ErrorRequestHandler = (error, _request, response, next) => {
  if (response.headersSent) return next(error)
  const status = error.status ?? 500
  if (status >= 500) console.error('[DORVANE] Request failed:', error)
  // The error's own message may name a path of this machine.
  response.status(status).json({ error: REFUSALS[error.type] ?? STATUS_CODES[status] })
}
