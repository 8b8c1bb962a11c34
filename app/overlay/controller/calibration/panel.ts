import './panel.css'
import { element } from '../../shared/element.ts'

export const STEP_ACTIONS = {
  up: 'Up',
  down: 'Down',
  left: 'Left',
  right: 'Right',
  smaller: 'Smaller',
  larger: 'Larger',
} as const
export type StepAction = keyof typeof STEP_ACTIONS

const DEFAULT_STEP = 0.5

interface PanelOptions {
  title: string
  /** Labels by id. */
  targets: ReadonlyMap<string, string>
  onSelect(id: string): void
  onStep(action: StepAction, step: number): void
  onCopy(): void
  onSave(): void
}

function withId<Node extends HTMLElement>(id: string, node: Node): Node {
  node.id = `calibration-${id}`
  return node
}

function button(label: string, onclick: () => void, className = ''): HTMLButtonElement {
  return Object.assign(element('button', className, label), { onclick })
}

export function createPanel({ title, targets, onSelect, onStep, onCopy, onSave }: PanelOptions) {
  const options = [...targets].map(([id, label]) => new Option(label, id))
  const list = withId('target-select', element('select', '', ...options))
  list.onchange = () => onSelect(list.value)

  const step = withId('step', element('input'))
  Object.assign(step, { type: 'number', min: '0.1', step: '0.1', value: String(DEFAULT_STEP) })
  const stepButtons = (Object.keys(STEP_ACTIONS) as StepAction[]).map(action => {
    const takeStep = () => onStep(action, step.valueAsNumber > 0 ? step.valueAsNumber : DEFAULT_STEP)
    const control = button(STEP_ACTIONS[action], takeStep, 'calibration-control')
    control.dataset.calibrationAction = action
    return control
  })

  const readout = withId('readout', element('pre'))
  const status = withId('status', element('p'))
  status.setAttribute('aria-live', 'polite')
  const instruction = targets.size
    ? [
        'Click a piece, drag to move, wheel to scale, arrow keys to nudge, ',
        element('code', '', 'C'),
        ' to copy.',
      ]
    : ['This pad has no pieces in this group. Name another group or pad in the address.']

  document.body.prepend(
    element(
      'aside',
      'calibration-panel',
      element('h1', '', title),
      element('p', '', ...instruction),
      element('div', 'fields', element('label', '', 'Piece', list), element('label', '', 'Step', step)),
      element('div', 'buttons', ...stepButtons),
      readout,
      element(
        'div',
        'buttons',
        withId('copy', button('Copy Layout', onCopy)),
        withId('save', button('Save Calibration', onSave)),
      ),
      status,
    ),
  )

  return {
    /** `lines` describe the boxes, by id. */
    show(selected: string, lines: Array<[id: string, text: string]>): void {
      list.value = selected
      const shown = lines.map(([id, text]) =>
        id === selected ? element('b', '', `${id} *: ${text}\n`) : `${id}: ${text}\n`,
      )
      readout.replaceChildren(...shown)
      readout.scrollTop = (readout.querySelector('b')?.offsetTop ?? 0) - readout.clientHeight / 3
    },
    tell(text: string, isFailure = false): void {
      status.textContent = text
      status.classList.toggle('failed', isFailure)
    },
  }
}
