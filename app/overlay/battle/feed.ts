import './feed.css'
import type { BattleOverlaySettings } from '#contracts/settings/battle-overlay.ts'
import { element } from '../shared/element.ts'
import { isPreview } from '../shared/page-mode.ts'
import { classifyLine, type Match, stripLeadIcon } from './lines.ts'
import type { Names } from './players.ts'

const LINE_TTL = 9000
const FADE_MS = 520
const GAP = 12

export function createFeed(names: Names, readConfig: () => BattleOverlaySettings) {
  const rows = element('div', 'rows')
  /** Stays above the plays for as long as the match lasts. */
  const pairing = element('div', 'pairing')

  function trim(): void {
    while (rows.childElementCount > readConfig().feedRows) rows.firstElementChild!.remove()
  }

  function expire(row: HTMLElement): void {
    row.classList.add('is-fading')
    setTimeout(() => row.remove(), readConfig().motion === 'off' ? 0 : FADE_MS)
  }

  function addRow(className: string, ...content: Node[]): void {
    const row = element('div', `row ${className}`, ...content)
    rows.append(row)
    trim()
    // The rows above have jumped up by the new one's height; the stack glides there instead.
    rows.style.setProperty('--rise', `${row.offsetHeight + GAP}px`)
    rows.classList.toggle('beat')
    if (!isPreview) setTimeout(() => expire(row), LINE_TTL)
  }

  return {
    node: element('section', 'feed', pairing, element('div', 'plays', rows)),
    trim,
    clear(): void {
      pairing.replaceChildren()
      rows.replaceChildren()
    },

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
      const isLong = Math.max(left.length, right.length) > 18
      // Long names stand below each other, where nothing has to keep them apart.
      const side = (team: string) =>
        element('p', 'side', ...names.colored(team).filter(piece => !isLong || piece !== '/'))
      pairing.replaceChildren(
        element(
          'div',
          isLong ? 'row matchup is-long' : 'row matchup',
          side(left),
          element('b', 'versus', 'VS'),
          side(right),
        ),
      )
    },
  }
}
