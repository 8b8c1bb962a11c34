import type { Article } from '#contracts/features/news.ts'
import { isRecord } from '#contracts/readers.ts'
import { acceptAddress } from './accept-address.ts'

const MAX_ARTICLES = 12
const MAX_TITLE_LENGTH = 120

const cut = (value: unknown, limit: number) => (typeof value === 'string' ? value.slice(0, limit) : '')

export function readArticles(feed: unknown, site: string): Article[] {
  const { host } = new URL(site)
  const resolveAllowed = (value: unknown) => acceptAddress(value, [host, `www.${host}`], site)

  function readArticle(entry: unknown): Article | [] {
    if (!isRecord(entry)) return []
    const { title } = entry
    const href = resolveAllowed(entry.href)
    if (!href || typeof title !== 'string' || !title || title.length > MAX_TITLE_LENGTH) return []
    return {
      href,
      title,
      excerpt: cut(entry.excerpt, 240),
      date: cut(entry.date, 80),
      author: cut(entry.author, 80),
      image: resolveAllowed(entry.image),
      alt: cut(entry.alt, 80),
    }
  }

  return Array.isArray(feed) ? feed.flatMap(readArticle).slice(0, MAX_ARTICLES) : []
}
