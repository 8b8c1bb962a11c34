import { channelsOf, isDark } from './color-channels.ts'

/** `#0a0612` as `10 6 18`, which a style sheet can combine with an opacity. */
export function rowChannels(color: string): string {
  return (channelsOf(color) ?? [10, 6, 18]).join(' ')
}

/** Text in its colour, with an edge that sets it off from whatever moves behind it. */
export function colored(text: HTMLElement, color: string): HTMLElement {
  text.style.color = color
  text.classList.toggle('is-dark', isDark(color))
  return text
}
