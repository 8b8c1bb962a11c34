type Channels = [red: number, green: number, blue: number]

function channelsOf(color: string): Channels | undefined {
  const [, digits] = /^#?([0-9a-f]{6})$/i.exec(color) ?? []
  if (!digits) return undefined
  const value = Number.parseInt(digits, 16)
  return [value >> 16, (value >> 8) & 255, value & 255]
}

/** `#0a0612` as `10 6 18`, which a style sheet can combine with an opacity. */
export function rowChannels(color: string): string {
  return (channelsOf(color) ?? [10, 6, 18]).join(' ')
}

/** Text in its colour, with an edge that sets it off from whatever moves behind it. */
export function colored(text: HTMLElement, color: string): HTMLElement {
  const [red, green, blue] = channelsOf(color) ?? [255, 255, 255]
  text.style.color = color
  text.classList.toggle('is-dark', 0.3 * red + 0.6 * green + 0.1 * blue < 100)
  return text
}
