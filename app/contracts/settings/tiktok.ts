export interface TikTokSignSettings {
  /** A signing key that the streamer entered by hand. Secret: it never leaves the core process. */
  apiKey: string
}

export const tiktokSignDefaults: TikTokSignSettings = { apiKey: '' }

/** The account that signed in last, as its own pages named it. */
export interface TikTokIdentity {
  openId: string
  username: string
  updatedAt: string | null
}
