import '../creator-mvp.css'
import './gift-panel.css'
import type { GiftInfo } from '#contracts/engagement.ts'
import { element, redrawOnChange, setText } from '../element.ts'
import { fetchFont } from '../fetch-font.ts'
import { keepJoined } from '../joined-letters.ts'
import { giftPicture } from '../pictures.ts'

/** What the gift rush and the gift widget are made of. */

export function mountPanel(...parts: HTMLElement[]): HTMLElement {
  fetchFont('inter')
  const content = element('div', 'zintra-content', ...parts)
  // Hidden until the settings say where it stands, and whether at all.
  const panel = element('main', 'overlay-anchor zintra-panel gift-panel hidden', content)
  document.body.append(panel)
  return panel
}

/** A head with a count against its target, and the bar that goes with it. */
export function createCounter(kicker: string) {
  const title = element('div', 'title')
  title.dir = 'auto'
  const count = element('div', 'value count')
  const fill = element('div', 'bar-fill')
  return {
    head: element('header', 'spread', element('div', '', element('div', 'kicker', kicker), title), count),
    bar: element('div', 'bar', fill),
    draw(heading: string, current: number, target: number): void {
      setText(title, heading)
      keepJoined(title)
      setText(count, `${current} / ${target}`)
      fill.style.width = `${Math.min(100, Math.round((current / target) * 100))}%`
    },
  }
}

type Words = [name: string, rest?: string]

/** A line whose name is cut at its end, whichever side that is on, so that what follows it stays. */
function createLine(kind: string) {
  const name = element('bdi', 'name')
  const rest = element('span')
  return {
    node: element('div', `line ${kind}`, name, rest),
    draw([who, what = '']: Words): void {
      setText(name, who)
      setText(rest, what)
    },
  }
}

/** A gift's picture beside three lines, of which the second is the large one. */
export function createGiftRow() {
  const box = element('div', 'gift-img')
  const lines = ['muted', 'title', 'worth'].map(createLine)
  const drawPicture = redrawOnChange(box, (gift: Pick<GiftInfo, 'name' | 'imageUrl'>) => [
    giftPicture('gift-picture', gift),
  ])
  return {
    node: element('div', 'gift-row', box, element('div', '', ...lines.map(({ node }) => node))),
    draw({ name, imageUrl }: GiftInfo, ...texts: [Words, Words, Words]): void {
      drawPicture({ name, imageUrl })
      for (const [index, line] of lines.entries()) line.draw(texts[index]!)
    },
  }
}
