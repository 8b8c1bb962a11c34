import { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { PATH_ASSETS } from '#contracts/features/choose-path.ts'
import { recordOf } from '#contracts/readers.ts'
import { isBackendConfigured } from '#core/backend-fetch.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'

function readRoundId(value: unknown): string {
  const roundId = typeof value === 'string' ? value.trim() : ''
  if (!/^path-\d+-\d+$/.test(roundId)) throw new Refusal(400, 'Invalid roundId')
  return roundId
}

export function createChoosePathRouter({ choosePath, pathPack }: Pick<Engines, 'choosePath' | 'pathPack'>) {
  const router = Router()

  answer(router, 'GET /choose-your-path/state', choosePath.getState)
  answer(router, 'POST /choose-your-path/stop', choosePath.stop)

  answer(router, 'POST /choose-your-path/start', (_body, _request, response) => {
    const result = choosePath.start()
    if (result.status === 'ignored') response.status(409)
    return result
  })

  answer(router, 'POST /choose-your-path/complete', body =>
    choosePath.complete(readRoundId(recordOf(body).roundId)),
  )

  answer(router, 'GET /choose-your-path/pack/status', () => ({
    ...pathPack.getStatus(),
    hasBackend: isBackendConfigured(),
  }))

  answer(router, 'POST /choose-your-path/pack/download', (_body, _request, response) => {
    response.status(202)
    return pathPack.startDownload()
  })

  router.get(`${PATH_ASSETS}/:kind/:fileName`, ({ params }, response) => {
    const path = pathPack.resolveAsset(params.kind, params.fileName)
    // The data root may well lie below a folder such as `.config`.
    if (path) response.sendFile(path, { dotfiles: 'allow' })
    else response.status(404).type('text').send('Not found')
  })

  return router
}
