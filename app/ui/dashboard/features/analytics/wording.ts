import type { Metric, Supporter } from '#contracts/features/analytics.ts'
import { isolated } from '#overlay/shared/isolated.ts'

export const METRIC_LABELS: Record<Metric, string> = {
  coins: 'Coins',
  gifts: 'Gifts',
  likes: 'Likes',
  shares: 'Shares',
  chats: 'Chats',
  follows: 'Follows',
  subscribes: 'Subscribes',
}

export const nameOf = (supporter: Supporter) => supporter.displayName || supporter.username

export const dateOf = (time: number | Date) =>
  isolated(new Date(time).toLocaleDateString(undefined, { dateStyle: 'medium' }))

export const momentOf = (time: number) =>
  isolated(new Date(time).toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' }))

export function durationOf(ms: number): string {
  const minutes = Math.floor(ms / 60_000)
  if (minutes < 1 && ms > 0) return `${Math.floor(ms / 1000)} s`
  return minutes < 60
    ? `${minutes} min`
    : `${Math.floor(minutes / 60).toLocaleString()} h ${minutes % 60} min`
}
