import { findMissingModelFiles, resolveKokoroCacheDir } from '#core/tts/voices/local/model-files.ts'
import { fetchVoiceModel } from './voice-model/download.ts'

/** Runs beside the application, which finds the model with the first clip after it has arrived. */

// The variable is the one by which the hub's own tools are led to a mirror.
const cacheDir = resolveKokoroCacheDir()
await fetchVoiceModel(process.env.HF_ENDPOINT || 'https://huggingface.co', cacheDir)
// Nobody may get an installer without it.
if (findMissingModelFiles(cacheDir).length) process.exitCode = 1
