import { useLayoutEffect, useRef } from 'preact/hooks'
import { createGoalWidget } from '#overlay/shared/goal/widget.ts'
import type { EditorProps } from '../../shared/customize/frame.tsx'
import { useScale } from '../../shared/overlay-preview.tsx'
import { configOf, type GoalDraft } from './draft.ts'
import { previewBaseline } from './follower-baseline.tsx'

const DEMO_COUNT = 318
const CANVAS_HEIGHT = 420

function sampleOf(draft: GoalDraft) {
  const config = configOf(draft)
  const baseline = draft.baselineFromFollowerTotal.enabled ? previewBaseline.value : 0
  if (baseline > 0) return { ...config, current: baseline, goal: baseline + config.goal }
  return { ...config, current: Math.max(config.current, Math.min(config.goal, DEMO_COUNT)) }
}

export function PreviewCount({ draft }: EditorProps<GoalDraft>) {
  const { current, goal } = sampleOf(draft.value)
  return <>{`${current.toLocaleString()} / ${goal.toLocaleString()}`}</>
}

/** Laid out at its size on a show, and scaled to the room there is. */
export function GoalPreview({ draft }: EditorProps<GoalDraft>) {
  const sample = sampleOf(draft.value)
  const shape = sample.preset === 'arc' ? 4 / 3 : 16 / 9
  const width = CANVAS_HEIGHT * shape
  const { box, scale } = useScale(width)
  const canvas = useRef<HTMLDivElement>(null)
  const widget = useRef<ReturnType<typeof createGoalWidget>>(null)
  useLayoutEffect(() => {
    widget.current ??= createGoalWidget(canvas.current!)
    widget.current.render(sample, { skipConfetti: true })
  })
  return (
    <div class="overlay-preview" ref={box} style={{ '--shape': shape }}>
      <div
        class="zgo-preview-canvas"
        ref={canvas}
        style={{ width: `${width}px`, height: `${CANVAS_HEIGHT}px`, transform: `scale(${scale})` }}
      />
    </div>
  )
}
