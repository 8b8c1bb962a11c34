/**
 * Gathers secret strings in one set and replaces them in finished text. Values come in one by one,
 * as a list, or through a search of the settings for known key names. `redactText` reads the set
 * at each call, so a secret has to be registered before the text that may hold it is redacted.
 */
const MIN_LENGTH = 4
const MAX_DEPTH = 5
const SECRET_KEYS = new Set([
  'apikey',
  'accesstoken',
  'refreshtoken',
  'oauthtoken',
  'sessionid',
  'tiktoksessionid',
  'tiktoktargetidc',
  'tttargetidc',
])

export type Redaction = ReturnType<typeof createRedaction>

/** The values that a report must never hold. A secret is registered where it enters, and is never forgotten. */
export function createRedaction() {
  const secrets = new Set<string>()

  function registerSecret(value: unknown): boolean {
    if (typeof value !== 'string') return false
    // The trimmed form is kept too, since a key stored with spaces around it may be printed
    // without them. Each form has to be long enough by itself.
    const forms = [value, value.trim()].filter(form => form.length >= MIN_LENGTH)
    for (const form of forms) secrets.add(form)
    return forms.length > 0
  }

  function registerSecrets(values: unknown): void {
    if (Array.isArray(values)) values.forEach(registerSecret)
  }

  function registerSettingsSecrets(settings: unknown): void {
    const visited = new Set<object>()
    function visit(value: unknown, key: string, depth: number): void {
      if (depth > MAX_DEPTH) return
      // Key names are compared in lower case, so `APIKEY` matches as well.
      if (SECRET_KEYS.has(key.toLowerCase())) registerSecret(value)
      // The visited set ends cycles, and an object reached twice is searched once.
      if (typeof value !== 'object' || value === null || visited.has(value)) return
      visited.add(value)
      if (Array.isArray(value)) {
        for (const item of value.slice(0, 100)) visit(item, '', depth + 1)
      } else {
        for (const [name, item] of Object.entries(value).slice(0, 200)) visit(item, name, depth + 1)
      }
    }
    visit(settings, '', 0)
  }

  /** The longest first, or a secret that begins with another would keep its tail. */
  function redactText(value: unknown): string {
    return [...secrets]
      .sort((a, b) => b.length - a.length)
      .reduce((text, secret) => text.replaceAll(secret, '[REDACTED]'), String(value ?? ''))
  }

  return { registerSecret, registerSecrets, registerSettingsSecrets, redactText }
}
