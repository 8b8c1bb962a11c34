import { canonicalGoalType, DEFAULT_GOALS } from '#contracts/settings/goals-overlay.ts'
import { formEditor } from '../../shared/customize/form-editor.tsx'
import { type EditorProps, openCustomizeDraft } from '../../shared/customize/frame.tsx'
import { reasonOf } from '../../shared/local-server.ts'
import { baseLook, type GoalDraft, typedGoal } from './draft.ts'
import { FollowerBaseline } from './follower-baseline.tsx'
import { BASE_RULE, GOAL_RULE, goalGroups, LOOK_GROUPS } from './form.ts'
import { GoalPreview, PreviewCount } from './preview.tsx'
import './goal-overlay.css'

/** `goal-overlay:likes` edits one goal; plain `goal-overlay` the look of those that have none of their own. */

const [, type] = (new URLSearchParams(location.search).get('overlay') ?? '').split(':')
const goal = DEFAULT_GOALS.find(goal => goal.type === canonicalGoalType(type))
const source = goal ? typedGoal(goal) : baseLook

const GoalForm = formEditor(source.defaults, goalGroups(goal ? GOAL_RULE : BASE_RULE)).Editor
const LookForm = formEditor(source.defaults, LOOK_GROUPS).Editor

function SoundCards() {
  return (
    <>
      <fieldset class="group" disabled>
        <legend>Upload custom sound</legend>
        <p class="hint">
          Choose a local sound file for this goal. Coming later: save and play uploaded files from the local
          app.
        </p>
        <input type="file" accept="audio/*" aria-label="Sound file" />
      </fieldset>
      <fieldset class="group">
        <legend>MyInstants library</legend>
        <p class="hint">Coming later: browse popular sounds from www.myinstants.com</p>
      </fieldset>
    </>
  )
}

function Editor(props: EditorProps<GoalDraft>) {
  return (
    <>
      <GoalForm draft={props.draft} />
      {!goal && props.draft.value.action === 'Play sound' && <SoundCards />}
      {goal?.type === 'follows' && <FollowerBaseline {...props} />}
      <LookForm draft={props.draft} />
    </>
  )
}

openCustomizeDraft<GoalDraft>({
  ...source,
  name: goal?.title ?? 'Goal Overlay',
  read(settings) {
    // Saving would otherwise change the look of all goals in the name of one.
    if (type && !goal) throw new Error(`There is no goal "${type}".`)
    return source.read(settings)
  },
  explainUnreadable: failure => `Could not load Goal Overlay assets: ${reasonOf(failure, 'no answer')}`,
  Editor,
  preview: GoalPreview,
  PreviewNote: PreviewCount,
  texts: { hint: 'Preview updates live. OBS sources update after saving.' },
})
