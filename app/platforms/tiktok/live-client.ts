import type { TikTokLiveConnection } from 'tiktok-live-connector'

/** A client of one live room; it does nothing before it is asked to. Loaded late, because its library is large. */
export async function createLiveClient(username: string): Promise<TikTokLiveConnection> {
  const { TikTokLiveConnection } = await import('tiktok-live-connector')
  const client = new TikTokLiveConnection(username, {})
  const { webClient } = client
  // The library has it the wrong way round: it encrypts what stays on this machine and would send the streamer's
  // session to the platform in plain text. Its `isSecure` tells whether a host is this machine.
  webClient['getBaseUrl'] = host => `${webClient['isSecure'](host) ? 'http' : 'https'}://${host}`
  return client
}
