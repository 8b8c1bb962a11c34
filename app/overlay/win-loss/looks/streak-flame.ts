import './streak-flame.css'
import { element } from '../../shared/element.ts'
import { bumpingFigure, type Score, type WinLossView } from '../view.ts'

function iconScale({ type, length }: Score['streak']): number {
  if (!type) return 0.6
  return type === 'w' ? Math.min(1.5, 0.7 + 0.1 * length) : 0.9
}

export function streakFlame(): WinLossView {
  const icon = element('div', 'icon')
  const label = element('div', 'label caps edged')
  const length = bumpingFigure()
  const record = element('div', 'record pill caps')
  const node = element('div', 'flame column', icon, label, length.node, record)

  return {
    node,
    show({ streak, bestWinStreak, wins, losses }, animate, look) {
      const isCold = streak.type === 'l'
      node.classList.toggle('hot', streak.type === 'w')
      node.classList.toggle('cold', isCold)
      icon.textContent = isCold ? '🧊' : '🔥'
      icon.style.transform = `scale(${iconScale(streak)})`
      label.textContent = isCold ? look.lossStreakLabel : look.winStreakLabel
      length.show(streak.length, animate)
      record.textContent = `Best ${bestWinStreak} · Record ${wins}-${losses}`
    },
  }
}
