/** A new element with its children. Strings become text, so a viewer's name is never read as markup. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className = '',
  ...children: Array<Node | string>
): HTMLElementTagNameMap[Tag] {
  const node = document.createElement(tag)
  if (className) node.className = className
  node.append(...children)
  return node
}

/** Leaves text that is there already alone: most states that a page hears change nothing of what it shows. */
export function setText(node: Element, text: string): void {
  if (node.textContent !== text) node.textContent = text
}

/** Fills `node` with what `draw` makes, and again only for another subject, so that pictures don't load anew. */
export function redrawOnChange<Subject>(
  node: Element,
  draw: (subject: Subject) => Array<Node | string>,
): (subject: Subject) => void {
  let drawn: string | undefined
  return subject => {
    const signature = JSON.stringify(subject)
    if (signature === drawn) return
    drawn = signature
    node.replaceChildren(...draw(subject))
  }
}
