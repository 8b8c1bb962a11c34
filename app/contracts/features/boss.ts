export interface BossEvents {
  'boss-state': (state: unknown) => void
  'boss-hit': (hit: { username: string; damage: number }) => void
  'boss-defeated': (boss: { level: number }) => void
}
