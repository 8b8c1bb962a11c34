export type RecentKeys = ReturnType<typeof createRecentKeys>

/** Tells a repeat from a first time. Beyond the limit the oldest key is forgotten, so a long stream can't fill it. */
export function createRecentKeys(limit: number) {
  const keys = new Set<unknown>()

  return {
    has: (key: unknown) => keys.has(key),
    /** Answers whether the key is new. */
    add(key: unknown): boolean {
      if (keys.has(key)) return false
      keys.add(key)
      if (keys.size > limit) keys.delete(keys.values().next().value)
      return true
    },
  }
}
