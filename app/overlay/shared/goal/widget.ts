import './widget.css'
import { type GoalStyle, styleOf } from '#contracts/settings/goal-overlay.ts'
import { renderArc } from './arc.ts'
import { renderFrost, renderPill, renderRibbon } from './bars.ts'
import { burstConfetti } from './confetti.ts'
import { type GoalWidgetConfig, normalizeConfig } from './config.ts'
import type { Drawing } from './drawing.ts'
import { applyVars } from './variables.ts'

const PRESETS: Record<GoalStyle['preset'], (config: GoalWidgetConfig) => Drawing> = {
  frost: renderFrost,
  pill: renderPill,
  bar: renderRibbon,
  arc: renderArc,
}

const PULSE_MS = 180

/**
 * Draws one goal into a positioned element, for as long as the page lives. States arrive with every chat line, so only
 * a new look is built anew, only new numbers are written, and confetti outlasts both.
 */
export function createGoalWidget(container: HTMLElement) {
  let shown: { drawing: Drawing; look: string; numbers?: string } | undefined
  /** Outlasts `clear`: a goal that comes back is not new. */
  let painted: { current: number; level: number } | undefined

  function refit(): void {
    if (shown?.drawing.root.offsetWidth) shown.drawing.fit()
  }
  new ResizeObserver(refit).observe(container)
  document.fonts.addEventListener('loadingdone', refit)

  function clear(): void {
    shown?.drawing.root.remove()
    shown = undefined
  }

  function draw(config: GoalWidgetConfig): HTMLElement {
    const look = JSON.stringify([styleOf(normalizeConfig(config)), config.title])
    if (shown?.look !== look) {
      clear()
      shown = { drawing: PRESETS[config.preset](config), look }
      applyVars(shown.drawing.root, config)
      container.prepend(shown.drawing.root)
    }
    const { root, show } = shown.drawing
    const numbers = `${config.current}/${config.goal}`
    if (shown.numbers !== numbers) {
      shown.numbers = numbers
      root.classList.toggle('zgo-empty', config.current === 0)
      show(config)
      refit()
    }
    return root
  }

  function pulse(root: HTMLElement): void {
    if (root.classList.contains('zgo-pulse')) return
    root.classList.add('zgo-pulse')
    setTimeout(() => root.classList.remove('zgo-pulse'), PULSE_MS)
  }

  return {
    clear,

    render(config: GoalWidgetConfig, { skipConfetti = false } = {}): void {
      const { current, reached = current >= config.goal, reachedLevel: level = Number(reached) } = config
      const mayBurst = config.confettiAtGoal && !skipConfetti
      if (config.hidden) {
        if (shown && mayBurst) burstConfetti(container, config)
        clear()
        return
      }
      const root = draw(config)
      const isDone = reached && config.runtimeWhenReached === 'keep'
      if (config.pulseOnTick && !isDone && current > (painted?.current ?? 0)) pulse(root)
      if (mayBurst && painted && level > painted.level) burstConfetti(container, config)
      painted = { current, level }
    },
  }
}
