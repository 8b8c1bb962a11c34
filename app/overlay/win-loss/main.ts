import type { WinLossPublicState } from '#contracts/features/counters.ts'
import {
  normalizeWinLossLook,
  type WinLossLook,
  winLossOverlayDefaults,
} from '#contracts/settings/win-loss-overlay.ts'
import { ask } from '../shared/ask.ts'
import { createStage, titleLine } from '../shared/counting/stage.ts'
import { element } from '../shared/element.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import './win-loss.css'
import { esportsBar } from './looks/esports-bar.ts'
import { flipBoard } from './looks/flip-board.ts'
import { recentResults } from './looks/recent-results.ts'
import { simple } from './looks/simple.ts'
import { streakFlame } from './looks/streak-flame.ts'
import { twinCards } from './looks/twin-cards.ts'
import type { Score, WinLossView } from './view.ts'

const LOOKS = {
  'simple-wl': simple,
  twin: twinCards,
  form: recentResults,
  flame: streakFlame,
  esports: esportsBar,
  flip: flipBoard,
}

const chips = element('div', 'chips')
const stage = createStage((preset: WinLossLook['preset']): WinLossView => {
  const { node, show } = LOOKS[preset]()
  return { node: element('div', 'win-loss column', titleLine(), node, chips), show }
})
let look: WinLossLook = winLossOverlayDefaults
let view: WinLossView | undefined
/** None before it is known. */
let score: Score | undefined

function chipsFor({ winRate, streak }: Score): HTMLElement[] {
  const shown = []
  if (look.showWinRate && typeof winRate === 'number') {
    shown.push(element('div', 'chip pill caps', `${winRate}% win rate`))
  }
  if (look.showStreak && look.preset !== 'flame' && streak.type && streak.length >= 2) {
    const text = `${streak.type.toUpperCase()}${streak.length} streak`
    shown.push(element('div', `chip pill caps ${streak.type}`, text))
  }
  return shown
}

function render(animate: boolean): void {
  if (!score) return
  view?.show(score, animate && look.enabled, look)
  chips.replaceChildren(...chipsFor(score))
  stage.reveal()
}

function take(state: WinLossPublicState, isLive: boolean): void {
  if (!Array.isArray(state?.form) || !state.streak) return
  const hasChanged = score !== undefined && (state.wins !== score.wins || state.losses !== score.losses)
  score = state
  render(isLive && hasChanged)
}

document.title = 'Zintra Win/Loss Overlay'
startOverlay({
  section: 'winLossOverlay',
  defaults: winLossOverlayDefaults,
  apply(section) {
    look = normalizeWinLossLook(section)
    view = stage.apply(look, {
      colors: { win: look.winColor, loss: look.lossColor, text: look.textColor },
      pixels: { size: look.numberSize, 'label-size': look.labelSize },
    })
    render(false)
  },
  state: {
    read: () => ask('GET /winloss-state'),
    draw: state => take(state, false),
    pushedAs: 'winloss-state',
  },
  events: { 'winloss-state': state => take(state, true) },
})
