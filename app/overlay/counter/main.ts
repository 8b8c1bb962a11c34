import type { CounterPublicState } from '#contracts/features/counters.ts'
import {
  type CounterLook,
  counterOverlayDefaults,
  normalizeCounterLook,
} from '#contracts/settings/counter-overlay.ts'
import { ask } from '../shared/ask.ts'
import { createStage } from '../shared/counting/stage.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import './counter.css'
import { bubble } from './looks/bubble.ts'
import { goalRing } from './looks/goal-ring.ts'
import { halo } from './looks/halo.ts'
import { odometer } from './looks/odometer.ts'
import { simple } from './looks/simple.ts'
import { tallyMarks } from './looks/tally-marks.ts'
import type { CounterView } from './view.ts'

const LOOKS = { simple, halo, odometer, bubble, tally: tallyMarks, goal: goalRing }

const stage = createStage((preset: CounterLook['preset']) => LOOKS[preset]())
let look: CounterLook = counterOverlayDefaults
let view: CounterView | undefined
/** None before it is known: a zero would be wrong, and the wheels would turn from there. */
let value: number | undefined

function render(delta: number): void {
  if (value === undefined) return
  view?.show(value, look.enabled ? delta : 0, look)
  stage.reveal()
}

function take(state: CounterPublicState, isLive: boolean): void {
  if (typeof state?.value !== 'number') return
  const delta = state.value - (value ?? state.value)
  value = state.value
  render(isLive ? delta : 0)
}

document.title = 'Zintra Counter Overlay'
startOverlay({
  section: 'counterOverlay',
  defaults: counterOverlayDefaults,
  apply(section) {
    look = normalizeCounterLook(section)
    view = stage.apply(look, {
      colors: { accent: look.accentColor, 'number-color': look.numberColor, 'title-color': look.titleColor },
      pixels: { size: look.numberSize, 'title-size': look.titleSize },
    })
    render(0)
  },
  state: {
    read: () => ask('GET /counter-state'),
    draw: state => take(state, false),
    pushedAs: 'counter-state',
  },
  events: { 'counter-state': state => take(state, true) },
})
