import { type FeedSettings, feedDefaults } from './feed.ts'

export interface ChatFeedOverlaySettings extends FeedSettings {
  showPfp: boolean
}

export const chatFeedOverlayDefaults: ChatFeedOverlaySettings = { ...feedDefaults, showPfp: true }
