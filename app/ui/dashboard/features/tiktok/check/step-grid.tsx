import { Fragment } from 'preact'
import { listSteps, type SelfTestResult, type StepState } from '#contracts/features/diagnostics.ts'
import { setup } from '../status.ts'
import { diagnosticStepDetail } from './sentences.ts'

const MARKS: Record<StepState, { sign: string; name: string }> = {
  pass: { sign: '✓', name: 'Passed' },
  fail: { sign: '×', name: 'Failed' },
  not_testable: { sign: '·', name: 'Not tested' },
  inconclusive: { sign: '?', name: 'Inconclusive' },
}

export function StepGrid({ report }: { report?: SelfTestResult }) {
  const steps = report?.steps ?? listSteps(() => undefined)
  return (
    <div class="steps">
      {steps.map(step => (
        <Fragment key={step.id}>
          {step.id === 'live_stream' && <h3>Room and event checks</h3>}
          <div class="step" data-state={step.state}>
            <i role="img" aria-label={MARKS[step.state].name}>
              {MARKS[step.state].sign}
            </i>
            <strong>{step.label}</strong>
            <p>{diagnosticStepDetail(step, report, setup.value)}</p>
          </div>
        </Fragment>
      ))}
    </div>
  )
}
