import './feed.css'
import type { BattleOverlaySettings } from '../../contracts/settings/battle-overlay.ts'
import { element } from '../shared/element.ts'
import { isPreview } from '../shared/page-mode.ts'
import { classifyLine, type Match, stripLeadIcon } from './lines.ts'
import type { Names } from './players.ts'

const LINE_TTL = 9000
const FADE_MS = 520
const GAP = 12

export function createFeed(names: Names, readConfig: () => BattleOverlaySettings) {
  const rows = element('div', 'rows')
  /** Stays for as long as its match lasts, and the plays pass below it. */
  let pairing: HTMLElement | undefined

  function trim(): void {
    while (rows.childElementCount > readConfig().feedRows)
      Array.from(rows.children)
        .find(row => row !== pairing)!
        .remove()
  }

  function expire(row: HTMLElement): void {
    row.classList.add('is-fading')
    setTimeout(() => row.remove(), readConfig().motion === 'off' ? 0 : FADE_MS)
  }

  function addRow(className: string, ...content: Node[]): HTMLElement {
    const row = element('div', `row ${className}`, ...content)
    rows.append(row)
    trim()
    // The rows above have jumped up by the new one's height; the stack glides there instead.
    rows.style.setProperty('--rise', `${row.offsetHeight + GAP}px`)
    rows.classList.toggle('beat')
    if (!isPreview) setTimeout(() => row === pairing || expire(row), LINE_TTL)
    return row
  }

  return {
    node: element('section', 'feed', rows),
    trim,
    clear: () => rows.replaceChildren(),

    addLine(line: string): void {
      const { kind, tag } = classifyLine(line)
      addRow(
        `line ${kind}`,
        element('b', 'tag', tag),
        element('p', '', ...names.colored(stripLeadIcon(line))),
      )
    },

    addRoundRow(name: string, sub: string, isFinal: boolean): void {
      addRow(
        isFinal ? 'round is-final' : 'round',
        element('div', '', element('b', '', name), element('small', '', sub)),
      )
    },

    addMatchup({ left, right }: Match): void {
      const side = (team: string) => element('p', 'side', ...names.colored(team))
      const size = Math.max(left.length, right.length) > 18 ? 'is-long' : ''
      const last = pairing
      pairing = addRow(`matchup ${size}`, side(left), element('b', 'versus', 'VS'), side(right))
      if (last && !isPreview) expire(last)
    },
  }
}
