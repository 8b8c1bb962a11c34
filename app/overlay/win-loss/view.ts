import type { GameResult, WinLossPublicState } from '#contracts/features/counters.ts'
import type { WinLossLook } from '#contracts/settings/win-loss-overlay.ts'
import { play } from '../shared/counting/motion.ts'
import type { View } from '../shared/counting/stage.ts'
import { element } from '../shared/element.ts'

export type Score = Omit<WinLossPublicState, 'total' | 'lastResult' | 'seq'>

export interface WinLossView extends View {
  show(score: Score, animate: boolean, look: WinLossLook): void
}

export interface Figure {
  node: HTMLElement
  show(count: number, animate: boolean): void
}

export function bumpingFigure(): Figure {
  const node = element('div', 'number edged')
  return {
    node,
    show(count, animate) {
      const text = String(count)
      if (node.textContent === text) return
      node.textContent = text
      node.style.setProperty('--characters', String(text.length))
      if (animate) play(node, 'bump-up')
    },
  }
}

interface Side {
  /** Also the class that gives an element the side's colour. */
  result: GameResult
  label: HTMLElement
  figure: HTMLElement
}

/** Wins and losses, each a label and a figure. A look says where they stand. */
export function twoSides(
  arrange: (wins: Side, losses: Side) => HTMLElement,
  newFigure = bumpingFigure,
): WinLossView {
  const [wins, losses] = [newFigure(), newFigure()]
  const [winLabel, lossLabel] = [element('div', 'label caps edged'), element('div', 'label caps edged')]
  return {
    node: arrange(
      { result: 'w', label: winLabel, figure: wins.node },
      { result: 'l', label: lossLabel, figure: losses.node },
    ),
    show(score, animate, look) {
      winLabel.textContent = look.winLabel
      lossLabel.textContent = look.lossLabel
      wins.show(score.wins, animate)
      losses.show(score.losses, animate)
    },
  }
}

/** The usual arrangement: two boxes in a row, each with its label and then its figure. */
export function sideBySide(rowClass: string, boxClass: string) {
  return (...sides: Side[]): HTMLElement => {
    const boxes = sides.map(({ result, label, figure }) =>
      element('div', `${boxClass} ${result}`, label, figure),
    )
    return element('div', rowClass, ...boxes)
  }
}
