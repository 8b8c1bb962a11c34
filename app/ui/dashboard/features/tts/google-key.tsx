import { useEffect, useState } from 'preact/hooks'
import { SecretKeyField } from '../../../shared/controls/secret-key-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { usePanel } from '../../frame/shown.ts'
import { refreshVoices } from './state.ts'

export function GoogleKey() {
  const [isSaved, setSaved] = useState(false)
  const { shown } = usePanel()

  useEffect(() => {
    if (!shown) return
    ask('GET /api/tts/google-key').then(
      ({ saved }) => setSaved(saved),
      error => console.warn('Could not ask whether a Google key is saved:', error),
    )
  }, [shown])

  async function storeKey(apiKey: string): Promise<boolean> {
    try {
      await ask('POST /settings', { googleTts: { apiKey } })
      setSaved(apiKey !== '')
      refreshVoices()
      toast(apiKey ? 'Google key saved' : 'Google key removed', 'success')
      return true
    } catch (error) {
      toast(reasonOf(error, 'Save failed'), 'error')
      return false
    }
  }

  return (
    <section class="card stack">
      <h2>Google Voices</h2>
      <SecretKeyField
        name="Google key"
        label="Your Google speech key (optional)"
        hint="Without a key, another voice of the language stands in for Google's, where there is one."
        isSaved={isSaved}
        onStore={storeKey}
      />
    </section>
  )
}
