/** The address of a picture from an event or a setting, if it is a whole web address; else the fallback. */
export function safeImgUrl(value: unknown, fallback = ''): string {
  if (typeof value !== 'string' || !/^\s*https?:\/\//i.test(value)) return fallback
  try {
    return new URL(value).href
  } catch {
    return fallback
  }
}

export const ZintraSafeUrl = { safeImgUrl }
Object.assign(window, { ZintraSafeUrl })
