/** What callers and platforms name, made safe as a key of the queue's maps and as a part of a log line. */

const ANONYMOUS_VIEWER_ID = '__anonymous_viewer__'
const MAX_SCOPE_LENGTH = 160
const MAX_VIEWER_ID_LENGTH = 128
const MAX_LABEL_LENGTH = 80

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const CONTROL_CHARACTER = /[\u0000-\u001f\u007f]/

function usable(text: string, maxLength: number, fallback: string): string {
  const clean = text.trim()
  return clean === '' || clean.length > maxLength || CONTROL_CHARACTER.test(clean) ? fallback : clean
}

function safeLabel(value: unknown, fallback: string): string {
  const label = String(value ?? '')
    .trim()
    .replace(/[^\w.:-]/g, '_')
  return label.slice(0, MAX_LABEL_LENGTH) || fallback
}

/** People write a Twitch channel with and without number sign, in any letter case. */
export function twitchChannel(channel: string): string {
  return channel.trim().replace(/^#+/, '').toLowerCase()
}

export function roomScope(platformName: string, channelName: string | number) {
  const platform = usable(platformName, MAX_SCOPE_LENGTH, 'platform').toLowerCase()
  const written = usable(String(channelName), MAX_SCOPE_LENGTH, 'default')
  const channel = platform === 'twitch' ? twitchChannel(written) || 'default' : written
  return {
    // Neither part can hold a line break.
    key: `${platform}\n${channel}`,
    platform: safeLabel(platform, 'platform'),
    channel: safeLabel(channel, 'default'),
  }
}

/** All viewers without a usable id count as one. */
export function providerViewerId(id: unknown): string {
  if (typeof id === 'string') return usable(id, MAX_VIEWER_ID_LENGTH, ANONYMOUS_VIEWER_ID)
  const isWhole = typeof id === 'bigint' || Number.isSafeInteger(id)
  return isWhole && Number(id) >= 0 ? providerViewerId(String(id)) : ANONYMOUS_VIEWER_ID
}

/** Without the message, which may quote a page or the line itself. */
export function errorSummary(error: unknown): string {
  const { name, code, status } = Object(error)
  const detail = code ?? status
  return safeLabel(name, 'Error') + (detail ? ` (${safeLabel(detail, 'code')})` : '')
}
