export type Attributes = Record<string, string | number>

/** A new SVG element with its children. */
export function svg(tag: string, attributes: Attributes = {}, ...children: Array<Node | string>): SVGElement {
  const node = document.createElementNS('http://www.w3.org/2000/svg', tag)
  for (const [name, value] of Object.entries(attributes)) node.setAttribute(name, String(value))
  node.append(...children)
  return node
}
