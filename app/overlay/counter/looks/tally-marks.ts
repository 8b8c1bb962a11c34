import './tally-marks.css'
import { afterFirstPaint } from '../../shared/counting/motion.ts'
import { titleLine } from '../../shared/counting/stage.ts'
import { element } from '../../shared/element.ts'
import { type CounterView, formatValue } from '../view.ts'

const MAX_MARKS = 50
const GROUP = ['mark', 'mark', 'mark', 'mark', 'slash']

const newGroup = () => element('div', 'group', ...GROUP.map(stroke => element('i', stroke)))

export function tallyMarks(): CounterView {
  const groups = element('div', 'groups')
  const caption = element('div', 'caption pill caps')
  let marks = 0

  function draw(): void {
    for (const [place, stroke] of groups.querySelectorAll('i').entries()) {
      stroke.classList.toggle('drawn', place < marks)
    }
  }

  return {
    node: element('div', 'tally column', titleLine(), groups, caption),
    show(value) {
      caption.textContent = `Total ${formatValue(value)}`
      marks = Math.min(MAX_MARKS, value)
      const length = Math.max(1, Math.ceil(marks / GROUP.length))
      const before = groups.childElementCount
      if (length !== before) groups.replaceChildren(...Array.from({ length }, newGroup))
      // The marks that a page finds when it loads stand there at once.
      if (length === before || before === 0) draw()
      else afterFirstPaint(draw)
    },
  }
}
