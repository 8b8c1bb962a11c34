/** The address of a picture from an event or a setting, if it is a whole web address; else the fallback. */
export function safeImgUrl(value: unknown, fallback = ''): string {
  const address = typeof value === 'string' ? value.trim() : ''
  if (!/^https?:\/\//i.test(address)) return fallback
  try {
    return new URL(address).href
  } catch {
    return fallback
  }
}

export const ZintraSafeUrl = { safeImgUrl }
Object.assign(window, { ZintraSafeUrl })
