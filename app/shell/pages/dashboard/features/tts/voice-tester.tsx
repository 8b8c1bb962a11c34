import { signal } from '@preact/signals'
import { useEffect, useState } from 'preact/hooks'
import { TEST_TEXT_LIMIT } from '../../../../../contracts/features/tts.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, KEY_HEADERS, SERVER } from '../../../shared/local-server.ts'
import { usePanel } from '../../frame/shown.ts'
import { player, selectedVoice } from './state.ts'

const STATUS_POLL_MS = 5000

const status = signal<'Ready' | 'Downloading' | 'Not loaded' | 'Unavailable'>('Not loaded')

async function refreshStatus(): Promise<void> {
  const model = await ask('GET /api/tts/status').catch(() => undefined)
  if (!model) status.value = 'Unavailable'
  else if (model.ready) status.value = 'Ready'
  else status.value = model.downloading ? 'Downloading' : 'Not loaded'
}

async function playTest(text: string): Promise<void> {
  await refreshStatus()
  const response = await fetch(`${SERVER}/api/tts/test`, {
    method: 'POST',
    headers: { ...KEY_HEADERS, 'content-type': 'application/json' },
    body: JSON.stringify({ text, voice: selectedVoice() }),
  })
  if (!response.ok) throw new Error(`The voice test was answered with ${response.status}`)
  await player.playNow(await response.blob())
  await refreshStatus()
}

export function VoiceTester() {
  const [text, setText] = useState('This is a test!')
  const [isLoading, setLoading] = useState(false)
  const { shown } = usePanel()

  useEffect(() => {
    if (!shown) return
    refreshStatus()
    const timer = setInterval(refreshStatus, STATUS_POLL_MS)
    return () => clearInterval(timer)
  }, [shown])

  async function play(event: Event) {
    event.preventDefault()
    if (isLoading) return
    if (!text.trim()) return toast('Add test text first', 'warning')
    setLoading(true)
    await playTest(text.trim()).catch(() => toast('Could not play TTS test', 'error'))
    setLoading(false)
  }

  return (
    <form class="card stack" onSubmit={play}>
      <header>
        <h2>Voice Tester</h2>
        <span class="soft">
          Local voice{' '}
          <span id="tts-engine-status" class="pill" role="status" data-status={status.value}>
            {status.value}
          </span>
        </span>
      </header>
      <TextField label="Test text" hideLabel maxLength={TEST_TEXT_LIMIT} value={text} onChange={setText}>
        <Button id="tts-play-test" submit kind="primary" icon="play" busy={isLoading}>
          {isLoading ? 'Loading...' : 'Play'}
        </Button>
      </TextField>
      {status.value === 'Downloading' && (
        <p id="tts-download-status" class="hint">
          Downloading TTS engine... (first time only)
        </p>
      )}
    </form>
  )
}
