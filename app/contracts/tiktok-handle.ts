/** A handle as it is compared and stored. People type it with and without at-sign, in any letter case. */
export function tiktokHandle(text: string): string {
  return text.trim().replace(/^@+/, '').toLowerCase()
}

export function isTikTokHandle(handle: string): boolean {
  return /^[a-z0-9._]{1,24}$/.test(handle)
}
