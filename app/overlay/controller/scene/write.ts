import type { Box, Circle } from '#contracts/controller/pad-profile.ts'
import type { Attributes } from '../../shared/svg.ts'

/** Writes that leave the document alone when it holds the value already, and skip a layer that a part lacks. */

type Target = SVGElement | HTMLElement | null | undefined

export function setAttrIfChanged(node: Target, name: string, value: string | number): void {
  if (node && node.getAttribute(name) !== String(value)) node.setAttribute(name, String(value))
}

export function setAttributes(node: Target, attributes: Attributes): void {
  for (const [name, value] of Object.entries(attributes)) setAttrIfChanged(node, name, value)
}

/** A style reads back in the browser's own spelling ("0.5" for "0.500"), so what was written is remembered. */
const writtenStyles = new WeakMap<Element, Map<string, string>>()

/** An empty value takes the property away. */
export function setStyleIfChanged(node: Target, property: string, value: string): void {
  if (!node) return
  const written = writtenStyles.get(node) ?? new Map<string, string>()
  if ((written.get(property) ?? node.style.getPropertyValue(property)) === value) return
  writtenStyles.set(node, written.set(property, value))
  node.style.setProperty(property, value)
}

export const setShown = (node: Target, shown: boolean) =>
  setStyleIfChanged(node, 'display', shown ? '' : 'none')
export const setOpacity = (node: Target, opacity: number) =>
  setStyleIfChanged(node, 'opacity', opacity.toFixed(3))
export const setRectAttrs = (node: Target, { x, y, width, height }: Box) =>
  setAttributes(node, { x, y, width, height })
export const setCircleAttrs = (node: Target, { cx, cy, r }: Circle) => setAttributes(node, { cx, cy, r })
