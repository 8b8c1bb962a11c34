/** What the platform connection tells the dashboard. `detail` is a diagnostic code. */
export interface PlatformStatus {
  platform: 'tiktok'
  connected: boolean
  state: string
  detail: string | null
  receiving: boolean
}

export interface PlatformEvents {
  'platform-status': (status: PlatformStatus | { platform: 'twitch'; connected: boolean }) => void
}
