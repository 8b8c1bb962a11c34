import { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { readInteger, recordOf, textOf } from '#contracts/readers.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'
import { isLocalRequest } from '../http/local-request.ts'
import { orRefuse } from '../http/refusals.ts'

function safeInteractionId(value: unknown): string | undefined {
  return textOf(value)
    .trim()
    .match(/^[\w-]{1,80}$/)?.[0]
}

function idInPath(id: string): string {
  const safe = safeInteractionId(id)
  if (!safe) throw new Refusal(400, 'Invalid interaction')
  return safe
}

export function createInteractionsRouter({
  interactions,
  broadcast,
}: Pick<Engines, 'interactions' | 'broadcast'>): Router {
  const router = Router()
  /** So that a request that arrives late can't undo a newer one. */
  let latestRequestVersion = 0

  answer(router, 'GET /stream-interactions/capabilities', (_query, request) => {
    if (!isLocalRequest(request)) throw new Refusal(403, 'Localhost only')
    return orRefuse(new Refusal(500, 'Could not read input capabilities'), interactions.getCapabilities)
  })

  answer(router, 'POST /stream-interactions/output', body => {
    const { armed, requestVersion } = recordOf(body)
    if (typeof armed !== 'boolean') throw new Refusal(400, 'Armed state must be true or false')
    const version = readInteger(requestVersion) ?? 0
    if (version < 1) throw new Refusal(400, 'Output request version is required')

    // Nothing lies above the very last version, and whoever armed with it must not have the last word.
    const applied = version > latestRequestVersion || (!armed && version === Number.MAX_SAFE_INTEGER)
    const streamInteractions = orRefuse(new Refusal(500, 'Could not change key output'), () =>
      applied ? interactions.setArmed(armed) : interactions.getConfig(),
    )
    if (applied) {
      latestRequestVersion = version
      broadcast('overlay-config-update', { streamInteractions })
    }
    return { status: 'ok', applied, latestRequestVersion, streamInteractions }
  })

  function show(id: string | undefined) {
    const interaction = orRefuse(new Refusal(400, 'Could not test interaction'), () =>
      interactions.emitTestInteraction(id),
    )
    return { status: 'ok', interaction } as const
  }

  function press(id: string | undefined, body: unknown) {
    return orRefuse(new Refusal(400, 'Could not test key'), async () => {
      try {
        const { delayMs } = recordOf(body)
        return { status: 'ok', ...(await interactions.executeTestInteraction(id, { delayMs })) } as const
      } catch (error) {
        if ((error as Error).message === 'send-keys-off') throw new Refusal(409, 'Turn on Send keys first.')
        throw error
      }
    })
  }

  answer(router, 'POST /stream-interactions/test', body => show(safeInteractionId(recordOf(body).id)))
  answer(router, 'POST /stream-interactions/test/:id', (_body, { params }) => show(idInPath(params.id)))
  answer(router, 'POST /stream-interactions/execute-test', body =>
    press(safeInteractionId(recordOf(body).id), body),
  )
  answer(router, 'POST /stream-interactions/execute-test/:id', (body, { params }) =>
    press(idInPath(params.id), body),
  )
  return router
}
