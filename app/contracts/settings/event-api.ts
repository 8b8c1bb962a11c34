import { clampInteger, recordOf } from '../readers.ts'

export interface EventApiSettings {
  enabled: boolean
  port: number
}

export const eventApiDefaults: EventApiSettings = { enabled: true, port: 21213 }

export function normalizeEventApi(value: unknown): EventApiSettings {
  const section = recordOf(value)
  return {
    enabled: section.enabled === true,
    port: clampInteger(section.port, 1, 65535, eventApiDefaults.port),
  }
}
