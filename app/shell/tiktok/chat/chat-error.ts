import type { SendError } from '#core/chat-outbox/room-queue.ts'

type Reason =
  | 'MESSAGE_INVALID'
  | 'CONTEXT_INVALID'
  | 'LOAD_FAILED'
  | 'LOAD_TIMEOUT'
  | 'NAVIGATION_BLOCKED'
  | 'NOT_READY'
  | 'EXECUTION_FAILED'
  | 'AUTH_REQUIRED'
  | 'CAPTCHA'
  | 'RATE_LIMIT'
  | 'EDITOR_MISSING'
  | 'EDITOR_REJECTED'
  | 'SUBMIT_UNCONFIRMED'
  | 'MESSAGE_TOO_LONG'
  | 'PROVIDER_REJECTED'
  | 'FAILED'

export type ChatErrorCode = `CHAT_BROWSER_${Reason}`

/** It carries no text of the page, no cookie and no message. */
export const tiktokChatError = (code: ChatErrorCode, isUnsent = false) =>
  Object.assign(new Error('TikTok browser chat sender failed'), { code, isUnsent } satisfies SendError)
