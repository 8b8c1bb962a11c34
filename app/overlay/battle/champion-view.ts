import './views.css'
import { element, setText } from '../shared/element.ts'
import { COLORS, type Names } from './players.ts'
import { scatter } from './scatter.ts'

const CONFETTI = 46

export function createChampionView(names: Names) {
  const confetti = element('div', 'confetti')
  const name = element('h1', 'champion-name')
  const rounds = element('b')
  const players = element('b')

  return {
    node: element(
      'section',
      'champion',
      element('div', 'spotlight'),
      confetti,
      element('p', 'kicker', 'Grand Champion'),
      element('div', 'medal', element('b', '', 'MVP')),
      name,
      element('p', 'subtitle', 'Zintra Chat Battle Champion'),
      element('div', 'stats', element('p', '', rounds, 'Rounds'), element('p', '', players, 'Players')),
    ),

    show(champion: string, stats: { rounds: number; players: number }): void {
      name.replaceChildren(...names.colored(champion))
      name.style.setProperty('--letters', String(champion.length))
      setText(rounds, String(stats.rounds))
      setText(players, String(stats.players))
    },

    makeConfetti(isWanted: boolean): void {
      const pieces = scatter(isWanted ? CONFETTI : 0, {
        width: [7, 13, 'px'],
        height: [11, 19, 'px'],
        'animation-duration': [2.4, 4.8, 's'],
        'animation-delay': [0, 1.6, 's'],
      })
      for (const [index, piece] of pieces.entries()) piece.style.background = COLORS[index % COLORS.length]!
      confetti.replaceChildren(...pieces)
    },
  }
}
