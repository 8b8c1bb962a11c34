import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import type { Server } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import { OLD_TOKEN_PATH, PROOF_HEADER, proveToken, readToken } from '../overlay-host/token.ts'

const YIELD_REQUESTS = 2
/** How long the host may take to let go. Until we listen no page gets an answer, so we try all the time. */
const LETTING_GO_MS = 500
const RETRY_MS = 2
const ANSWER_TIMEOUT_MS = 1500

/** Listens on the port, which the overlay host may still hold from the time when the application was closed. */
export async function takePort(server: Server, port: number): Promise<void> {
  let patience = 0
  for (let requestsLeft = YIELD_REQUESTS; ; requestsLeft--) {
    try {
      await listenWithin(patience, server, port)
      return
    } catch (error) {
      if (!isInUse(error) || requestsLeft === 0 || !(await requestOverlayHostYield(port))) throw error
      patience = LETTING_GO_MS
    }
  }
}

const isInUse = (error: unknown) => (error as NodeJS.ErrnoException).code === 'EADDRINUSE'

async function listenWithin(patience: number, server: Server, port: number): Promise<void> {
  const end = performance.now() + patience
  for (;;) {
    try {
      server.listen(port, '127.0.0.1')
      await once(server, 'listening')
      return
    } catch (error) {
      if (!isInUse(error) || performance.now() >= end) throw error
      await pause(RETRY_MS)
    }
  }
}

/** Whether the port's holder is the overlay host and lets go of it, or may yet. */
export async function requestOverlayHostYield(port: number): Promise<boolean> {
  try {
    const token = await findTokenOfHolder(port)
    return (
      token !== null &&
      (await ask(port, 'yield', { method: 'POST', headers: { 'x-zintra-host-token': token } })).ok
    )
  } catch (error) {
    // On a busy machine the host answers late, and lets go all the same.
    return (error as Error).name === 'TimeoutError'
  }
}

/** Anybody can hold the port, another user's program too: only who knows our token already is ever sent it. */
async function findTokenOfHolder(port: number): Promise<string | null> {
  const { isHost, token } = await challengeHolder(port)
  // A host of an older version can't prove anything.
  return isHost ? token : readToken(OLD_TOKEN_PATH)
}

async function challengeHolder(port: number): Promise<{ isHost: boolean; token: string | null }> {
  const challenge = randomBytes(24).toString('hex')
  const { headers } = await ask(port, `health?challenge=${challenge}`)
  const proof = headers.get(PROOF_HEADER)
  const token = readToken()
  const knowsOurs = token && proof === proveToken(token, port, challenge)
  return { isHost: proof !== null, token: knowsOurs ? token : null }
}

/** Whether the port's holder is an overlay host that can't be ours. */
export async function isHeldByAnotherAccount(port: number): Promise<boolean> {
  try {
    const { isHost, token } = await challengeHolder(port)
    return isHost && !token
  } catch {
    return false
  }
}

async function ask(port: number, path: string, options?: RequestInit): Promise<Response> {
  const signal = AbortSignal.timeout(ANSWER_TIMEOUT_MS)
  const response = await fetch(`http://127.0.0.1:${port}/__host/${path}`, {
    ...options,
    signal,
    redirect: 'error',
  })
  await response.body?.cancel()
  return response
}
