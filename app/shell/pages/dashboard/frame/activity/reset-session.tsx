import { useState } from 'preact/hooks'
import { Dialog } from '../../../shared/dialog.tsx'
import { ask } from '../../../shared/local-server.ts'
import { toast } from '../../../shared/toast.ts'

export function ResetSession() {
  const [step, setStep] = useState<'idle' | 'asking' | 'resetting'>('idle')

  async function answer(choice: string) {
    if (choice === 'reset') {
      setStep('resetting')
      try {
        await ask('POST /engagement/reset')
        toast('Session reset', 'success')
      } catch {
        toast('Session reset failed', 'error')
      }
    }
    setStep('idle')
  }

  return (
    <>
      <button
        type="button"
        class="button quiet"
        title="Reset session counters, goals, chat, and audio queues"
        disabled={step === 'resetting'}
        onClick={() => setStep('asking')}
      >
        Reset Session
      </button>
      {step === 'asking' && (
        <Dialog label="Reset Session" className="question" onClose={answer}>
          <h2>Reset Session</h2>
          <p>Reset this session? Counters, goals, chat, and audio queues will clear.</p>
          <div class="question-buttons">
            <button type="submit" class="button">
              Cancel
            </button>
            <button type="submit" class="button danger" value="reset" autofocus>
              Reset Session
            </button>
          </div>
        </Dialog>
      )}
    </>
  )
}
