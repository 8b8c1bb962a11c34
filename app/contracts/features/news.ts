/** What the maker's hosts say on the home panel, after the core has checked it. Every address may be opened. */

export interface Announcement {
  /** An "update" is for everybody on another version, "whatsnew" for those on this one. */
  mode: 'update' | 'whatsnew'
  version: string
  title: string
  body: string
  kicker?: string
  changelog: string[]
  download?: { url: string; label: string }
}

/** After a failure the banner stays as it is; a good answer without an announcement takes it away. */
export type AnnouncementAnswer = { failed: true } | { failed: false; announcement?: Announcement }

export interface Community {
  /** Null when the site didn't answer. */
  online: number | null
  /** Null when there is none that leads anywhere. */
  invite: string | null
}

export interface Article {
  href: string
  title: string
  excerpt: string
  date: string
  author: string
  image?: string
  alt: string
}
