import { findFont } from '../fonts.ts'
import { choice, clamp, hex, recordOf, textOf } from '../readers.ts'

export const GOAL_PRESETS = ['frost', 'pill', 'bar', 'arc'] as const
const GOAL_SHAPES = ['rounded', 'pill', 'sharp', 'parallelogram'] as const
export const GOAL_WHEN_REACHED = ['Stop', 'Increase Goal', 'Reset'] as const
export const GOAL_ACTIONS = ['None', 'Play sound'] as const

const TEXT_MODES = ['solid', 'gradient'] as const
const BAR_MODES = ['gradient', 'solid'] as const

/** How a goal is drawn; each goal can have its own. */
export interface GoalStyle {
  preset: (typeof GOAL_PRESETS)[number]
  font: string
  fontSize: number
  /** Hundredths of an em. */
  letterSpacing: number
  textColor: string
  textMode: (typeof TEXT_MODES)[number]
  textGradA: string
  textGradB: string
  textGradC: string
  showTitle: boolean
  bgColor: string
  bgOpacity: number
  glassBlur: number
  trackColor: string
  barMode: (typeof BAR_MODES)[number]
  barGradA: string
  barGradB: string
  barGradC: string
  barColor: string
  shape: (typeof GOAL_SHAPES)[number]
  pulseOnTick: boolean
  confettiAtGoal: boolean
  glowProgress: boolean
}

/** The look of every goal that has none of its own, and what its window shows as a sample. */
export interface GoalOverlaySettings extends GoalStyle {
  goal: number
  current: number
  title: string
  whenReached: (typeof GOAL_WHEN_REACHED)[number]
  action: (typeof GOAL_ACTIONS)[number]
}

export const goalOverlayDefaults: GoalOverlaySettings = {
  preset: 'frost',
  goal: 500,
  current: 0,
  title: 'Goal',
  whenReached: 'Increase Goal',
  action: 'None',
  font: 'Nunito',
  fontSize: 32,
  letterSpacing: 0,
  textColor: '#ffffff',
  textMode: 'solid',
  textGradA: '#22d3ee',
  textGradB: '#a855f7',
  textGradC: '#ec4899',
  showTitle: true,
  bgColor: '#0a0612',
  bgOpacity: 0.35,
  glassBlur: 22,
  trackColor: '#ffffff',
  barMode: 'gradient',
  barGradA: '#22d3ee',
  barGradB: '#a855f7',
  barGradC: '#ec4899',
  barColor: '#ec4899',
  shape: 'rounded',
  pulseOnTick: true,
  confettiAtGoal: true,
  glowProgress: true,
}

export function styleOf(settings: GoalOverlaySettings): GoalStyle {
  const { goal, current, title, whenReached, action, ...style } = settings
  return style
}

export const GOAL_TITLE_MAX = 80

export const GOAL_RANGES = {
  goal: [1, 999999999],
  current: [0, 999999999],
  fontSize: [18, 64],
  letterSpacing: [-5, 20],
  bgOpacity: [0, 1],
  glassBlur: [0, 40],
} as const

/** Takes the whole section: what it leaves out falls back. */
export function normalizeGoalOverlayConfig(value: unknown): GoalOverlaySettings {
  const input = recordOf(value)
  const defaults = goalOverlayDefaults
  const number = (key: keyof typeof GOAL_RANGES) => {
    const [min, max] = GOAL_RANGES[key]
    return clamp(input[key], min, max, defaults[key])
  }
  return {
    preset: choice(input.preset, GOAL_PRESETS, defaults.preset),
    goal: number('goal'),
    current: number('current'),
    title: textOf(input.title).slice(0, GOAL_TITLE_MAX) || defaults.title,
    whenReached: choice(input.whenReached, GOAL_WHEN_REACHED, defaults.whenReached),
    action: choice(input.action, GOAL_ACTIONS, defaults.action),
    font: findFont(input.font)?.id ?? 'plus-jakarta-sans',
    fontSize: number('fontSize'),
    letterSpacing: number('letterSpacing'),
    textColor: hex(input.textColor, defaults.textColor),
    textMode: choice(input.textMode, TEXT_MODES, defaults.textMode),
    textGradA: hex(input.textGradA, defaults.textGradA),
    textGradB: hex(input.textGradB, defaults.textGradB),
    textGradC: hex(input.textGradC, defaults.textGradC),
    showTitle: input.showTitle !== false,
    bgColor: hex(input.bgColor, defaults.bgColor),
    bgOpacity: number('bgOpacity'),
    glassBlur: number('glassBlur'),
    trackColor: hex(input.trackColor, defaults.trackColor),
    barMode: choice(input.barMode, BAR_MODES, defaults.barMode),
    barGradA: hex(input.barGradA, defaults.barGradA),
    barGradB: hex(input.barGradB, defaults.barGradB),
    barGradC: hex(input.barGradC, defaults.barGradC),
    barColor: hex(input.barColor, defaults.barColor),
    shape: choice(input.shape, GOAL_SHAPES, defaults.shape),
    pulseOnTick: input.pulseOnTick !== false,
    confettiAtGoal: input.confettiAtGoal !== false,
    glowProgress: input.glowProgress !== false,
  }
}
