export interface FollowThanksSettings {
  enabled: boolean
  /** Every `{username}` becomes the follower's handle. */
  message: string
}

export const followThanksDefaults: FollowThanksSettings = {
  enabled: true,
  message: 'Thanks for the follow @{username}!',
}
