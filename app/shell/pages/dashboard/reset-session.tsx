import { useState } from 'preact/hooks'
import { postJson } from '../shared/local-server.ts'
import { Dialog } from './dialog.tsx'
import { toast } from './toast.ts'

export function ResetSession() {
  const [step, setStep] = useState<'idle' | 'asking' | 'resetting'>('idle')

  async function reset() {
    setStep('resetting')
    try {
      await postJson('/engagement/reset')
      toast('Session reset', 'success')
    } catch {
      toast('Session reset failed', 'error')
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
        <Dialog label="Reset Session" onClose={() => setStep('idle')}>
          <h2>Reset Session</h2>
          <p>Reset this session? Counters, goals, chat, and audio queues will clear.</p>
          <div class="dialog-buttons">
            <button type="button" class="button" onClick={() => setStep('idle')}>
              Cancel
            </button>
            <button type="button" class="button danger" autofocus onClick={reset}>
              Reset Session
            </button>
          </div>
        </Dialog>
      )}
    </>
  )
}
