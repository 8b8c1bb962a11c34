import type { SocialsLook } from '#contracts/socials/look.ts'
import { element } from '../element.ts'
import type { Alignment } from './mount-state.ts'

/** A bar of two caps and a middle: it changes its width by transforms alone, and its ends stay round. */
export function slicedBg(): HTMLElement {
  const layer = (name: string) =>
    element('div', name, ...['l', 'm', 'r'].map(slice => element('div', `sl-p ${slice}`)))
  return element('div', 'sl-bg', layer('sl-under'), layer('sl-main'))
}

export function setPixels(node: HTMLElement, values: Record<string, number>): void {
  for (const [name, value] of Object.entries(values)) node.style.setProperty(`--${name}`, `${value}px`)
}

/** Draws the bar `width` wide from `offset`, in a box of `max`. */
export function setBg(
  root: HTMLElement,
  bar: { cap: number; max: number; width: number; offset: number },
): void {
  const { cap, max, width, offset } = bar
  setPixels(root, { cap, max, lx: offset, rx: offset + width - max })
  const [middle, widestMiddle] = [width - 2 * cap, max - 2 * cap]
  root.style.setProperty('--sx', String(widestMiddle > 0 ? Math.max(0, middle) / widestMiddle : 1))
}

export function capFor({ skin, layout, fontSize }: SocialsLook, height: number): number {
  if (skin === 'esports') return 0
  if (skin === 'retro') return 0.5 * fontSize
  return skin === 'neon' && layout !== 'island' ? 0.6 * fontSize : height / 2
}

export function alignOffset(alignment: Alignment, width: number, box: number): number {
  return (box - width) * { left: 0, center: 0.5, right: 1 }[alignment]
}

export function forceLayout(node: HTMLElement): void {
  node.getBoundingClientRect()
}

/** Makes a change without animating it. */
export function snap(root: HTMLElement, change: () => void): void {
  root.classList.add('sl-snap')
  change()
  forceLayout(root)
  root.classList.remove('sl-snap')
}
