import { useEffect, useRef } from 'preact/hooks'
import { LEGAL } from '#contracts/legal-copy.ts'
import { Button } from '../shared/controls/button.tsx'
import { Checkbox } from '../shared/controls/toggles.tsx'

/** A box is locked until its text has been read to the end. */
export interface Answers {
  terms: 'locked' | 'off' | 'on'
  privacy: 'locked' | 'off' | 'on'
  age: 'off' | 'on'
}

const BOXES = {
  terms: 'I have read and agree to the Terms of Service.',
  privacy: 'I acknowledge the Privacy Policy.',
  age: 'I confirm I am 18 years or older.',
}

const POLICIES = ['terms', 'privacy'] as const

/** Zoomed windows scroll in fractions of a pixel and may never reach the very end. */
const END_TOLERANCE_PX = 8

interface AgreementsProps {
  answers: Answers
  error: string
  onAnswer(answer: Partial<Answers>): void
  onAccept(): void
  onBack(): void
}

export function Agreements({ answers, error, onAnswer, onAccept, onBack }: AgreementsProps) {
  const texts = { terms: useRef<HTMLDivElement>(null), privacy: useRef<HTMLDivElement>(null) }
  const isComplete = Object.values(answers).every(answer => answer === 'on')

  function unlockAtEnd(policy: (typeof POLICIES)[number], text: HTMLElement) {
    const left = text.scrollHeight - text.clientHeight - text.scrollTop
    if (left <= END_TOLERANCE_PX && answers[policy] === 'locked') onAnswer({ [policy]: 'on' })
  }

  // The arrow keys scroll the first text at once.
  useEffect(() => texts.terms.current!.focus(), [])

  return (
    <main class="legal">
      <h1>A few quick agreements</h1>
      {POLICIES.map(policy => (
        <section class="policy" key={policy}>
          <h2>
            {LEGAL[policy].title}
            <span class={answers[policy] === 'locked' ? 'pill' : 'pill unlocked'}>
              {answers[policy] === 'locked' ? 'Scroll to unlock' : 'Unlocked'}
            </span>
          </h2>
          <div
            class="policy-text"
            ref={texts[policy]}
            // biome-ignore lint/a11y/noNoninteractiveTabindex: it must scroll from the keyboard
            tabIndex={0}
            role="document"
            aria-label={LEGAL[policy].title}
            onScroll={event => unlockAtEnd(policy, event.currentTarget)}
          >
            {LEGAL[policy].body}
          </div>
        </section>
      ))}
      <div class="agreements">
        {(Object.keys(BOXES) as Array<keyof Answers>).map(box => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the text is reached with Tab as well
          // biome-ignore lint/a11y/noStaticElementInteractions: it only passes the focus on
          <div
            key={box}
            class="agreement"
            onClick={() => {
              if (box !== 'age' && answers[box] === 'locked') texts[box].current?.focus()
            }}
          >
            <Checkbox
              label={BOXES[box]}
              value={answers[box] === 'on'}
              disabled={answers[box] === 'locked'}
              onChange={isOn => onAnswer({ [box]: isOn ? 'on' : 'off' })}
            />
          </div>
        ))}
      </div>
      <div class="legal-buttons">
        <Button kind="primary" disabled={!isComplete} onClick={onAccept}>
          {isComplete ? 'Accept & continue' : 'Accept all to continue'}
        </Button>
        {error && (
          <p class="error" role="alert">
            {error}
          </p>
        )}
        <Button kind="quiet" onClick={onBack}>
          Back
        </Button>
      </div>
    </main>
  )
}
