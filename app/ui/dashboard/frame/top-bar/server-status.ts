import { signal } from '@preact/signals'

/** Whether the page hears from the local server. Unknown until the first connection. */
export const serverStatus = signal<'connecting' | 'running' | 'disconnected'>('connecting')

export const SERVER_STATUS_TEXT = {
  connecting: 'Connecting…',
  running: 'Server running',
  disconnected: 'Server disconnected',
} as const
