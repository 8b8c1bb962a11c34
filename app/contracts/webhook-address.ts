import { applyUrlTokens, buildTokenMap, type TokenMap } from './event-tokens.ts'
import { MAX_WEBHOOK_URL_LENGTH } from './features/creator.ts'

const LOCAL_HOSTS = ['localhost', '127.0.0.1', '[::1]']

export type WebhookAddress = { ok: true; url: string } | { ok: false; reason: string }

const refused = (reason: string): WebhookAddress => ({ ok: false, reason })

/** Encoding leaves "." and ".." as they are, and whoever parses the address climbs the path with them. */
function countDotSegments(address: string): number {
  const [path = ''] = address.replace(/[\t\r\n]/g, '').split(/[?#]/)
  return path.split(/[/\\]/).filter(segment => /^(\.|%2e){1,2}$/i.test(segment)).length
}

function validateLocalWebhookUrl(address: string): WebhookAddress {
  if (!address) return refused('Webhook URL is empty.')
  const url = URL.parse(address)
  if (!url) return refused('Webhook URL is invalid.')
  if (!['http:', 'https:'].includes(url.protocol)) return refused('Webhook URL must use http or https.')
  if (url.username || url.password) return refused('Webhook URL cannot include credentials.')
  if (!LOCAL_HOSTS.includes(url.hostname)) return refused('Webhook URL must target localhost or 127.0.0.1.')
  return { ok: true, url: url.href }
}

/** Checked after the tokens are filled in, since one may stand in the host's place. */
export function renderWebhookUrl(template: string, tokens: TokenMap): WebhookAddress {
  const address = applyUrlTokens(template, tokens).trim().slice(0, MAX_WEBHOOK_URL_LENGTH)
  if (countDotSegments(address) > countDotSegments(template)) {
    return refused("A viewer's text would have changed the webhook's path.")
  }
  return validateLocalWebhookUrl(address)
}

/** What keeps every event from calling this address. None is no fault: a new webhook has no address yet. */
export function webhookUrlProblem(template: string): string | undefined {
  const address = renderWebhookUrl(template, buildTokenMap({ type: 'test', payload: {} }))
  return template === '' || address.ok ? undefined : address.reason
}
