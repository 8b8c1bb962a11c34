import { type JsonRecord, textOf } from '#contracts/readers.ts'
import { normalize } from '#contracts/settings/custom-command-message.ts'
import { type FollowThanksSettings, followThanksDefaults } from '#contracts/settings/follow-thanks.ts'
import { withoutAtSign } from '#contracts/trigger-rules.ts'
import { UNNAMED } from '#core/engagement/viewers.ts'

const MAX_NAME_LENGTH = 80
const MAX_TEMPLATE_LENGTH = 300

export function followerName(raw: JsonRecord): string {
  return withoutAtSign(textOf(raw.uniqueId).trim()).slice(0, MAX_NAME_LENGTH) || UNNAMED
}

export function followThanksLine({ message }: FollowThanksSettings, username: string): string {
  // The form lets the streamer type line breaks, which no chat line can hold.
  const template = (normalize(message) || followThanksDefaults.message).slice(0, MAX_TEMPLATE_LENGTH)
  return template.replaceAll('{username}', () => username)
}
