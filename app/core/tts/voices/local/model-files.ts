import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { findUnfinished } from '../../../files/atomic-write.ts'
import { APP_DIR, DATA_ROOT } from '../../../paths.ts'

export const MODEL_ID = 'onnx-community/Kokoro-82M-v1.0-ONNX'
export const DEFAULT_KOKORO_OPTIONS = { dtype: 'fp16', device: 'cpu' } as const
export const MODEL_REVISION = '1939ad2a8e416c0acfeecc08a694d14ef25f2231'

export interface ModelFile {
  name: string
  bytes: number
  sha256: string
}

const WEIGHTS = 'onnx/model_fp16.onnx'

/** What the runtime reads with those options. The voices come with its package. */
export const MODEL_FILES: readonly ModelFile[] = [
  {
    name: 'config.json',
    bytes: 44,
    sha256: 'df34b4f930b23447cd4dc410fabfb42eb3f24e803e6c3f97d618fb359380a36f',
  },
  {
    name: 'tokenizer.json',
    bytes: 3497,
    sha256: '77a02c8e164413299b4b4c403b14f8e0e1c1b727db4d46a09d6327b861060a34',
  },
  {
    name: 'tokenizer_config.json',
    bytes: 113,
    sha256: 'be1cb066d6ef6b074b3f15e6a6dd21ac88ff3cdaedf325f0aaed686c70f75d20',
  },
  {
    name: WEIGHTS,
    bytes: 163_234_740,
    sha256: 'ba4527a874b42b21e35f468c10d326fdff3c7fc8cac1f85e9eb6c0dfc35c334a',
  },
]

export function resolveKokoroCacheDir(): string {
  const { resourcesPath } = process as { resourcesPath?: string }
  return join(DATA_ROOT && resourcesPath ? resourcesPath : join(APP_DIR, 'resources'), 'kokoro-cache')
}

export const modelFilePath = (cacheDir: string, file: string): string => join(cacheDir, MODEL_ID, file)

export const findMissingModelFiles = (cacheDir: string): string[] =>
  MODEL_FILES.map(({ name }) => name).filter(name => !existsSync(modelFilePath(cacheDir, name)))

/** The bytes of the weights that have arrived, while `scripts/voice-model.ts` fetches them. */
export function findDownload(cacheDir: string): { received: number; total: number } | undefined {
  const unfinished = findUnfinished(modelFilePath(cacheDir, WEIGHTS))
  const stats = unfinished ? statSync(unfinished, { throwIfNoEntry: false }) : undefined
  const total = MODEL_FILES.find(({ name }) => name === WEIGHTS)!.bytes
  return stats && { received: stats.size, total }
}
