import { readNumber, recordOf, textOf } from '#contracts/readers.ts'

/** How single fields of a decoded message are read. The relay's JSON may hold anything anywhere. */

/** 64-bit numbers arrive as text, and an absent one as "0". */
export function idOf(value: unknown): string | undefined {
  const id = textOf(value)
  return id === '' || id === '0' ? undefined : id
}

export function numberOf(value: unknown): number {
  return readNumber(value) ?? 0
}

export function urlsOf(image: unknown): string[] {
  const { urlList, url } = recordOf(image)
  const urls = urlList ?? url
  return Array.isArray(urls) ? urls.filter(address => typeof address === 'string') : []
}
