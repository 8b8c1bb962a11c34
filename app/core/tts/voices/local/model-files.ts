import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { APP_DIR, DATA_ROOT } from '../../../paths.ts'

export const MODEL_ID = 'onnx-community/Kokoro-82M-v1.0-ONNX'
export const DEFAULT_KOKORO_OPTIONS = { dtype: 'fp16', device: 'cpu' } as const
/** What the runtime reads with those options. The voices come with its package. */
const MODEL_FILES = ['config.json', 'tokenizer.json', 'tokenizer_config.json', 'onnx/model_fp16.onnx']

export function resolveKokoroCacheDir(): string {
  const { resourcesPath } = process as { resourcesPath?: string }
  return join(DATA_ROOT && resourcesPath ? resourcesPath : join(APP_DIR, 'resources'), 'kokoro-cache')
}

export const modelFilePath = (cacheDir: string, file: string): string => join(cacheDir, MODEL_ID, file)

export const findMissingModelFiles = (cacheDir: string): string[] =>
  MODEL_FILES.filter(file => !existsSync(modelFilePath(cacheDir, file)))
