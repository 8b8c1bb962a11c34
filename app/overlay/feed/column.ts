import { element } from '../shared/element.ts'

const MOVE = { duration: 360, easing: 'cubic-bezier(0.2, 0.8, 0.2, 1)' }
/** Rows that pour in faster than they can glide must not pile up below the column. */
const MAX_SHIFT_PX = 72

/**
 * The column of rows on the page. However many rows arrive between two frames, it is brought up to date once a
 * frame, and only rows that came or went are touched. The newest row stands first in the document: the column
 * fills from the bottom up, and the style sheet sends what no longer fits out of the picture as a whole.
 */
export function createColumn<Row extends object>(draw: (row: Row) => HTMLElement) {
  const list = element('div', 'feed-list')
  let drawn = new Map<Row, HTMLElement>()
  let wanted: readonly Row[] = []
  let isScheduled = false

  const isInPicture = ({ left, height }: DOMRect) => left < innerWidth && height > 0

  function update(): void {
    isScheduled = false
    const before = [...drawn.values()].map(node => ({ node, place: node.getBoundingClientRect() }))
    for (const animation of list.getAnimations()) animation.cancel()

    const kept = new Map<Row, HTMLElement>()
    for (const row of wanted) {
      const node = drawn.get(row) ?? draw(row)
      if (!drawn.has(row)) list.prepend(node)
      kept.set(row, node)
    }
    for (const [row, node] of drawn) if (!kept.has(row)) node.remove()
    drawn = kept

    const stayed = before.findLast(({ node }) => node.isConnected)
    const shift = stayed ? stayed.place.top - stayed.node.getBoundingClientRect().top : 0
    if (shift !== 0) {
      const start = Math.max(-MAX_SHIFT_PX, Math.min(MAX_SHIFT_PX, shift))
      list.animate([{ transform: `translateY(${start}px)` }, { transform: 'none' }], MOVE)
    }
    for (const { node, place } of before) {
      if (isInPicture(place) && !isInPicture(node.getBoundingClientRect())) fadeOut(node, place, shift)
    }
  }

  /** A copy takes the leaving row's place, so that it weighs on nothing while it goes. */
  function fadeOut(node: HTMLElement, { left, top, width }: DOMRect, shift: number): void {
    const copy = node.cloneNode(true) as HTMLElement
    copy.classList.add('is-leaving')
    Object.assign(copy.style, { left: `${left}px`, top: `${top}px`, width: `${width}px` })
    list.after(copy)
    copy.animate([{}, { opacity: 0, transform: `translateY(${-Math.abs(shift)}px)` }], MOVE).onfinish = () =>
      copy.remove()
  }

  return {
    list,
    show(rows: readonly Row[]): void {
      wanted = rows
      if (!isScheduled) requestAnimationFrame(update)
      isScheduled = true
    },
    /** Everything looks different: draw all rows anew, without a movement. */
    redraw(rows: readonly Row[]): void {
      wanted = rows
      drawn = new Map(rows.map(row => [row, draw(row)]))
      list.replaceChildren(...[...drawn.values()].reverse())
    },
  }
}
