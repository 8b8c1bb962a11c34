/** What TikTok accepts as one chat line. */
export const MAX_LENGTH = 125

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
const GAPS = /[\s\u0000-\u001f\u007f]+/g

/** A chat line has no line breaks, so every run of white space and control characters becomes one blank. */
export function normalize(value: unknown): string {
  return String(value ?? '')
    .replace(GAPS, ' ')
    .trim()
}

/** Code points, so that an emoji counts as one. */
export function length(message: string): number {
  return Array.from(message).length
}

export function valid(message: string): boolean {
  return message !== '' && length(message) <= MAX_LENGTH && message.isWellFormed()
}
