import { Readable } from 'node:stream'
import { type ErrorRequestHandler, Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import {
  DEFAULT_PERIOD,
  EXPORT_KINDS,
  exportFileName,
  METRICS,
  type Paging,
  PERIODS,
  SUPPORTER_SORTS,
} from '#contracts/features/analytics.ts'
import type { JsonRecord } from '#contracts/readers.ts'
import { recordOf } from '#contracts/readers.ts'
import { StorageError } from '#core/analytics/store/thread.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'
import { refuseForeignSites } from '../http/caller-guard.ts'
import { isLocalRequest } from '../http/local-request.ts'

function oneOf<const Value>(
  query: JsonRecord,
  name: string,
  allowed: readonly Value[],
  fallback: Value,
): Value {
  if (query[name] === undefined) return fallback
  const value = allowed.find(known => String(known) === query[name])
  if (value === undefined) throw new Refusal(400, `${name} must be one of ${allowed.join(', ')}`)
  return value
}

function requireInteger(name: string, given: unknown, min: number, max: number): number {
  const value = typeof given === 'string' && /^\d+$/.test(given) ? Number(given) : given
  if (typeof value === 'number' && Number.isInteger(value) && value >= min && value <= max) return value
  throw new Refusal(400, `${name} must be a whole number from ${min} to ${max}`)
}

const readDays = (query: JsonRecord) => oneOf(query, 'days', PERIODS, DEFAULT_PERIOD)

const readPaging = ({ offset = 0, limit = 50 }: JsonRecord): Paging => ({
  offset: requireInteger('offset', offset, 0, Number.MAX_SAFE_INTEGER),
  limit: requireInteger('limit', limit, 1, 100),
})

function found<Thing>(thing: Thing | null | false): Thing {
  if (!thing) throw new Refusal(404, 'Not found')
  return thing
}

const answerFailure: ErrorRequestHandler = (error, _request, response, next) => {
  if (error instanceof Refusal) response.status(error.status).json({ error: error.message })
  else if (error instanceof StorageError)
    response.status(503).json({ error: `Your stats are out of reach: ${error.message}` })
  else next(error)
}

export function createAnalyticsRouter({
  analytics,
  settings,
}: Pick<Engines, 'analytics' | 'settings'>): Router {
  const router = Router()

  // Reads too: a web site could otherwise learn from an avatar that loads who watches this streamer.
  router.use('/analytics', refuseForeignSites, (request, response, next) => {
    response.set('Cache-Control', 'no-store')
    next(isLocalRequest(request) ? undefined : new Refusal(403, 'Localhost only'))
  })

  answer(router, 'GET /analytics/status', analytics.getStatus)
  answer(router, 'GET /analytics/summary', query => analytics.read('summary', readDays(query)))
  answer(router, 'GET /analytics/streams', query =>
    analytics.read('streams', readDays(query), readPaging(query)),
  )

  answer(router, 'GET /analytics/streams/:id', async (_query, { params }) =>
    found(await analytics.read('stream', requireInteger('id', params.id, 0, Number.MAX_SAFE_INTEGER))),
  )

  answer(router, 'GET /analytics/supporters', query => {
    const sort = oneOf(query, 'sort', SUPPORTER_SORTS, 'coins')
    return analytics.read('supporters', readDays(query), sort, readPaging(query))
  })

  answer(router, 'GET /analytics/supporters/:id', async (_query, { params }) =>
    found(await analytics.read('supporter', params.id)),
  )

  answer(router, 'GET /analytics/chart', async query => ({
    points: await analytics.read('chart', readDays(query), oneOf(query, 'metric', METRICS, 'coins')),
  }))

  router.get('/analytics/avatar/:id', async ({ params }, response) => {
    const jpeg = found(await analytics.readAvatar(params.id))
    response.type('jpeg').send(Buffer.from(jpeg))
  })

  router.get('/analytics/export', async ({ query }, response) => {
    const days = readDays(query)
    const kind = oneOf(query, 'kind', EXPORT_KINDS, 'streams')
    const csv = await analytics.read('csv', days, kind)
    response.attachment(exportFileName(kind, days))
    Readable.from(csv).pipe(response)
  })

  answer(router, 'POST /analytics/preferences', body => {
    const retentionDays = requireInteger('retentionDays', recordOf(body).retentionDays, 30, 365)
    settings.updateSettings({ analytics: { retentionDays } })
    analytics.configure()
    return analytics.getStatus()
  })

  answer(router, 'DELETE /analytics/supporters/:id', async (_body, { params }) => {
    found(await analytics.deleteSupporter(params.id))
    return { status: 'ok' as const }
  })

  answer(router, 'DELETE /analytics/history', async () => {
    await analytics.deleteHistory()
    return { status: 'ok' as const }
  })

  return router.use('/analytics', answerFailure)
}
