import { type AnswerOf, type Api, type ParamOf, Refusal, type Route, splitRoute } from '#contracts/api.ts'
import { isRecord, type JsonRecord } from '#contracts/readers.ts'

/** Browsers let a request outlive its page, as a save that has begun should, only up to 64 KiB. */
const KEEPALIVE_BYTES = 60_000

export interface AskOptions {
  headers?: Record<string, string>
  signal?: AbortSignal
  /** For the rare route that takes a query beside its body. */
  query?: Record<string, string | number | boolean | undefined>
}

type Params<Name extends Route> = [ParamOf<Name>] extends [never]
  ? []
  : [params: Record<ParamOf<Name>, string | number>]

type Input<Name extends Route> =
  Parameters<Api[Name]> extends [] ? [input?: undefined] : Parameters<Api[Name]>

/**
 * After the route come its `:params` if it has any, then its query or body, then options. Resolves only with a
 * route's good answer: a no is thrown as a `Refusal`, and no answer at all as a plain error.
 */
export type Ask = <Name extends Route>(
  route: Name,
  ...rest: [...Params<Name>, ...Input<Name>, options?: AskOptions]
) => Promise<AnswerOf<Name>>

function addressOf(path: string, params: JsonRecord, query: JsonRecord): string {
  const filled = path.replace(/:(\w+)/g, (_match, name) => encodeURIComponent(String(params[name])))
  const given = Object.entries(query).filter(([, value]) => value !== undefined)
  const search = new URLSearchParams(given.map(([name, value]) => [name, String(value)]))
  return given.length > 0 ? `${filled}?${search}` : filled
}

/** For a page that is served from elsewhere than the server, or has headers to send with every request. */
export function createAsk(server: { origin?: string; headers?: Record<string, string> } = {}): Ask {
  async function ask(route: Route, ...rest: unknown[]): Promise<unknown> {
    const [method, path] = splitRoute(route)
    const params = (path.includes('/:') ? rest.shift() : {}) as JsonRecord
    const [input = {}, { headers, signal, query } = {}] = rest as [JsonRecord?, AskOptions?]
    const body = method === 'GET' ? undefined : JSON.stringify(input)
    const address = addressOf(path, params, { ...(!body && input), ...query })

    const response = await fetch((server.origin ?? '') + address, {
      method,
      headers: { ...(body && { 'content-type': 'application/json' }), ...server.headers, ...headers },
      body,
      signal,
      keepalive: body !== undefined && new Blob([body]).size < KEEPALIVE_BYTES,
    }).catch(() => undefined)
    const answer: unknown = await response?.json().catch(() => undefined)
    if (signal?.aborted) throw signal.reason

    if (response?.ok === false) {
      const { error, ...fields } = isRecord(answer) ? answer : ({} as JsonRecord)
      throw new Refusal(response.status, typeof error === 'string' ? error : '', fields)
    }
    if (answer === undefined) throw new Error('Zintra is not answering. Please try again.')
    return answer
  }
  return ask as Ask
}

/** How an overlay page asks the server that it came from. */
export const ask = createAsk()
