import type { GiftInfo, PublicViewer } from '#contracts/engagement.ts'

/** What a Screen reads of an event. Every live event fits as it is, and so does a line that is read aloud. */
export interface ScreenEvent {
  type: string
  payload: {
    id?: string
    timestamp?: number
    history?: boolean
    user?: PublicViewer
    message?: string
    text?: string
    count?: number
    total?: number
    gift?: GiftInfo
    repeatCount?: number
    isFinal?: boolean
    isTest?: boolean
    simId?: string
    __testBypassCooldown?: boolean
  }
}

/** Empty for an event that is nobody's. */
export function actorKey({ payload: { user } }: ScreenEvent): string {
  const identity = user?.id || user?.username
  return identity ? `${user.platform}:${identity}` : ''
}
