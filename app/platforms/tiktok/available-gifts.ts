import { once } from 'node:events'

const TIME_LIMIT_MS = 30_000

type Client = typeof import('tiktok-live-connector')
type ClientOptions = ConstructorParameters<Client['TikTokLiveConnection']>[1]

export interface AvailableGiftsOptions extends ClientOptions {
  timeLimitMs?: number
}

/** The gifts that viewers can send in this streamer's room. Nothing when the platform's answer holds no list. */
export async function fetchAvailableGifts(
  username: string,
  { timeLimitMs = TIME_LIMIT_MS, ...options }: AvailableGiftsOptions = {},
): Promise<unknown> {
  const signal = AbortSignal.timeout(timeLimitMs)

  async function ask(): Promise<unknown> {
    // Loaded here because hardly any run asks, and every start would pay for it.
    const { TikTokLiveConnection } = await import('tiktok-live-connector')
    const connection = new TikTokLiveConnection(username, { ...options, webClientOptions: { signal } })
    await connection.fetchRoomId()
    return connection.fetchAvailableGifts()
  }

  async function giveUp(): Promise<never> {
    await once(signal, 'abort')
    throw new Error('TikTok did not answer in time.')
  }

  return Promise.race([ask(), giveUp()])
}
