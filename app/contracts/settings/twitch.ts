export interface TwitchSettings {
  username: string
  /** Empty: the chat is only read. Secret: it never leaves the core process. */
  oauthToken: string
  channel: string
}

export const twitchDefaults: TwitchSettings = { username: '', oauthToken: '', channel: '' }
