import { clampInteger, isRecord } from '../readers.ts'

export interface AnalyticsSettings {
  retentionDays: number
}

export const analyticsDefaults: AnalyticsSettings = { retentionDays: 365 }

export function normalizeAnalytics(value: unknown): AnalyticsSettings {
  // Statistics can no longer be switched off, nor avatars left out, so the switches of older files go.
  const { enabled, avatarCacheEnabled, ...kept } = isRecord(value) ? value : {}
  return {
    ...kept,
    retentionDays: clampInteger(kept.retentionDays, 30, 365, analyticsDefaults.retentionDays),
  }
}
