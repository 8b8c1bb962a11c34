import { textOf } from '#contracts/readers.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { type Clock, completeClock } from '../../clock.ts'
import type { TtsEventLog } from '../../diagnostics/tts-events.ts'
import { createKokoroEngine } from './local/kokoro-engine.ts'
import { resolveKokoroCacheDir } from './local/model-files.ts'
import { createGoogleEngine } from './online/google-voice-engine.ts'
import { createStreamlabsEngine } from './online/streamlabs-voice-engine.ts'
import { createVoiceRouter } from './router.ts'

interface Deps extends Partial<Clock> {
  readSettings(): Pick<Settings, 'googleTts'>
  fetch: typeof fetch
  events: Pick<TtsEventLog, 'record'>
  modelDir?: string
}

export type Voices = ReturnType<typeof createVoices>

/** The one door to synthesis: the router over all engines, and the state of the local model. */
export function createVoices({ readSettings, modelDir = resolveKokoroCacheDir(), ...given }: Deps) {
  const deps = { ...given, ...completeClock(given) }
  const readApiKey = () => textOf(readSettings().googleTts?.apiKey).trim()

  const local = createKokoroEngine(modelDir, deps)
  const online = [createGoogleEngine({ ...deps, readApiKey }), createStreamlabsEngine(deps)]
  const { isReady, getDownload, getLastError, resetModel } = local
  return {
    ...createVoiceRouter({ online, local, monotonicNow: deps.monotonicNow }),
    isReady,
    getDownload,
    getLastError,
    findModelProblem: local.findProblem,
    resetModel,
    close: () => resetModel({ force: true }),
  }
}
