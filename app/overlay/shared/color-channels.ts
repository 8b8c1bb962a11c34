type Channels = [red: number, green: number, blue: number]

export function channelsOf(color: string): Channels | undefined {
  const [, digits] = /^#?([0-9a-f]{6})$/i.exec(color) ?? []
  if (!digits) return undefined
  const value = Number.parseInt(digits, 16)
  return [value >> 16, (value >> 8) & 255, value & 255]
}

/** Text in such a colour wants a light edge. Black has a brightness of 0, white one of 255. */
export function isDark(color: string, below = 100): boolean {
  const [red, green, blue] = channelsOf(color) ?? [255, 255, 255]
  return 0.3 * red + 0.6 * green + 0.1 * blue < below
}
