export const GOAL_PRESETS = ['frost', 'pill', 'bar', 'arc'] as const
export const GOAL_SHAPES = ['rounded', 'pill', 'sharp', 'parallelogram'] as const
export const GOAL_WHEN_REACHED = ['Stop', 'Increase Goal', 'Reset'] as const
export const GOAL_ACTIONS = ['None', 'Play sound'] as const

/** How a goal is drawn; each goal can have its own. */
export interface GoalStyle {
  preset: (typeof GOAL_PRESETS)[number]
  font: string
  fontSize: number
  /** Hundredths of an em. */
  letterSpacing: number
  textColor: string
  textMode: 'solid' | 'gradient'
  textGradA: string
  textGradB: string
  textGradC: string
  showTitle: boolean
  bgColor: string
  bgOpacity: number
  glassBlur: number
  trackColor: string
  barMode: 'gradient' | 'solid'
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
