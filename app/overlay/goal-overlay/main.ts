import './goal-overlay.css'
import type { EngagementState } from '#contracts/engagement.ts'
import { ask } from '../shared/ask.ts'
import { element } from '../shared/element.ts'
import {
  DEFAULT_CONFIG,
  findRuntimeGoal,
  normalizeConfig,
  resolveRuntimeConfig,
} from '../shared/goal/config.ts'
import { createGoalWidget } from '../shared/goal/widget.ts'
import { isPreview } from '../shared/page-mode.ts'
import { startOverlay } from '../shared/start-overlay.ts'

/** One goal, in its own look. */

const type = new URLSearchParams(location.search).get('type') || location.pathname.split('/')[2] || 'likes'

const root = element('div', 'goal-root')
root.ariaLive = 'polite'
document.body.classList.toggle('preview-mode', isPreview)
document.body.append(element('main', 'stage', root))

const widget = createGoalWidget(root)
let base = DEFAULT_CONFIG
let latest: EngagementState | undefined
let isReady = false

function draw({ skipConfetti = true } = {}): void {
  if (!isPreview && findRuntimeGoal(latest, type)?.enabled === false) widget.clear()
  else widget.render(resolveRuntimeConfig(base, latest, type), { skipConfetti })
}

/** What the first state shows was reached before the page looked, however late that state comes. */
function takeState(state: EngagementState): void {
  const skipConfetti = !latest
  latest = state
  draw({ skipConfetti })
}

startOverlay({
  section: 'goalOverlay',
  defaults: DEFAULT_CONFIG,
  apply(section) {
    base = normalizeConfig(section)
    if (isReady) draw()
  },
  state: { read: () => ask('GET /engagement/state'), draw: takeState, pushedAs: 'engagement-state' },
  events: { 'engagement-state': takeState },
  onReady() {
    isReady = true
    draw()
  },
})
