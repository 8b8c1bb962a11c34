import {
  GOAL_ACTIONS,
  GOAL_RANGES,
  GOAL_TITLE_MAX,
  GOAL_WHEN_REACHED,
} from '#contracts/settings/goal-overlay.ts'
import { hasShape } from '#overlay/shared/goal/variables.ts'
import type { Control, FormGroup } from '../../shared/customize/form.ts'
import { plainOptions } from '../tables/rows.ts'
import type { GoalDraft } from './draft.ts'
import { PRESETS } from './pictures.tsx'

type Row = Control<GoalDraft>

function rangeOf(key: keyof typeof GOAL_RANGES) {
  const [min, max] = GOAL_RANGES[key]
  return { min, max }
}

/** Three stops or one colour, as the mode says. */
function colorRows(part: 'text' | 'bar', name: string): Row[] {
  const isGradient = (draft: GoalDraft) => draft[`${part}Mode`] === 'gradient'
  return [
    { kind: 'color', path: `${part}GradA`, label: `${name} start`, half: true, when: isGradient },
    { kind: 'color', path: `${part}GradB`, label: `${name} middle`, half: true, when: isGradient },
    { kind: 'color', path: `${part}GradC`, label: `${name} end`, half: true, when: isGradient },
    {
      kind: 'color',
      path: `${part}Color`,
      label: `${name} color`,
      half: true,
      when: draft => !isGradient(draft),
    },
  ]
}

export const GOAL_RULE: Row[] = [
  {
    kind: 'select',
    path: 'goalWhenReached',
    label: 'When reached',
    options: {
      keep: 'Keep at target',
      increase: 'Increase goal',
      double: 'Double goal',
      hide: 'Hide after reached',
    },
  },
]

export const BASE_RULE: Row[] = [
  {
    kind: 'select',
    path: 'whenReached',
    label: 'When reached',
    half: true,
    options: plainOptions(...GOAL_WHEN_REACHED),
  },
  {
    kind: 'select',
    path: 'action',
    label: 'Action on reaching',
    half: true,
    options: plainOptions(...GOAL_ACTIONS),
  },
]

export const goalGroups = (rule: Row[]): FormGroup<GoalDraft>[] => [
  {
    title: 'Style',
    controls: [{ kind: 'presets', path: 'preset', label: 'Style', hideLabel: true, options: PRESETS }],
  },
  {
    title: 'Goal',
    controls: [
      {
        kind: 'number',
        path: 'goal',
        label: 'Goal value',
        half: true,
        hasNoDefault: true,
        ...rangeOf('goal'),
      },
      { kind: 'text', path: 'title', label: 'Title text', half: true, maxLength: GOAL_TITLE_MAX },
      ...rule,
    ],
  },
]

export const LOOK_GROUPS: FormGroup<GoalDraft>[] = [
  {
    title: 'Typography',
    controls: [
      { kind: 'font', path: 'font', label: 'Font' },
      { kind: 'slider', path: 'fontSize', label: 'Font size', unit: 'px', ...rangeOf('fontSize') },
      {
        kind: 'slider',
        path: 'letterSpacing',
        label: 'Letter spacing',
        unit: '%',
        ...rangeOf('letterSpacing'),
      },
      {
        kind: 'segmented',
        path: 'textMode',
        label: 'Text mode',
        options: { solid: 'Solid', gradient: 'Gradient' },
      },
      ...colorRows('text', 'Text'),
      { kind: 'switch', path: 'showTitle', label: 'Title visible', hint: 'Show or hide the title line.' },
    ],
  },
  {
    title: 'Colors & Background',
    controls: [
      { kind: 'color', path: 'bgColor', label: 'Background color', half: true },
      {
        kind: 'slider',
        path: 'bgOpacity',
        label: 'Background opacity',
        min: 0,
        max: 100,
        scale: 100,
        unit: '%',
      },
      { kind: 'slider', path: 'glassBlur', label: 'Glass blur', unit: 'px', ...rangeOf('glassBlur') },
      { kind: 'color', path: 'trackColor', label: 'Track color', half: true },
      {
        kind: 'segmented',
        path: 'barMode',
        label: 'Bar mode',
        options: { gradient: 'Gradient', solid: 'Solid' },
      },
      ...colorRows('bar', 'Bar'),
    ],
  },
  {
    title: 'Shape',
    controls: [
      {
        kind: 'segmented',
        path: 'shape',
        label: 'Shape',
        hideLabel: true,
        hint: 'Shape applies to Glass and Capsule only.',
        options: { rounded: 'Rounded', pill: 'Pill', sharp: 'Sharp', parallelogram: 'Slant' },
        disabled: draft => !hasShape(draft),
      },
    ],
  },
  {
    title: 'Animations',
    controls: [
      {
        kind: 'switch',
        path: 'pulseOnTick',
        label: 'Pulse on every tick',
        hint: 'Briefly scale the overlay when progress increases.',
      },
      {
        kind: 'switch',
        path: 'confettiAtGoal',
        label: 'Confetti when goal reached',
        hint: 'No-dependency burst when the target is reached.',
      },
      {
        kind: 'switch',
        path: 'glowProgress',
        label: 'Glowing progress bar',
        hint: 'Animate the progress glow for stream readability.',
      },
    ],
  },
]
