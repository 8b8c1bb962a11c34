import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { encode, type Fields } from '../live-room/protobuf.ts'

/** A text with this in it is computed until the process is killed. */
export const ENDLESS = '¿'
const ENDLESS_ID = 1000
/** The last samples of a clip; those before them are one for each token. */
export const STYLE_SAMPLES = 256

const [FLOAT, INT64, BOOL] = [1, 7, 9]
const tensor = (name: string, type: number, ...dimensions: (number | string)[]): Fields => ({
  1: name,
  2: {
    1: { 1: type, 2: { 1: dimensions.map(size => (typeof size === 'number' ? { 1: size } : { 2: size })) } },
  },
})
const integer = (name: string, value: number): Fields => ({ 1: name, 3: value, 20: 2 })
const node = (output: string, operator: string, inputs: string[], ...attributes: Fields[]): Fields => ({
  1: inputs,
  2: output,
  4: operator,
  5: attributes,
})

const idleLoop: Fields = {
  1: [node('goOn', 'Identity', ['went']), node('after', 'Identity', ['before'])],
  2: 'idle',
  11: [tensor('turn', INT64), tensor('went', BOOL), tensor('before', FLOAT, 1, 'samples')],
  12: [tensor('goOn', BOOL), tensor('after', FLOAT, 1, 'samples')],
}

/** The real model's inputs and output. It answers the sine of each token, then the voice's style times the speed. */
const graph: Fields = {
  1: [
    node('tokens', 'Cast', ['input_ids'], integer('to', FLOAT)),
    node('tones', 'Sin', ['tokens']),
    node('timbre', 'Mul', ['style', 'speed']),
    node('sound', 'Concat', ['tones', 'timbre'], integer('axis', 1)),
    node('highest', 'ReduceMax', ['input_ids'], integer('keepdims', 0)),
    node('mark', 'Constant', [], integer('value_int', ENDLESS_ID)),
    node('isEndless', 'Div', ['highest', 'mark']),
    node('forever', 'Constant', [], integer('value_int', Number.MAX_SAFE_INTEGER)),
    node('turns', 'Mul', ['isEndless', 'forever']),
    node('waveform', 'Loop', ['turns', '', 'sound'], { 1: 'body', 6: idleLoop, 20: 5 }),
  ],
  2: 'tiny voice',
  11: [
    tensor('input_ids', INT64, 1, 'length'),
    tensor('style', FLOAT, 1, STYLE_SAMPLES),
    tensor('speed', FLOAT, 1),
  ],
  12: tensor('waveform', FLOAT, 1, 'samples'),
}

const SYMBOLS = [...'$ .abcdefghijklmnopqrstuvwxyzəɛɪʊɜɹˈː']
const tokenizer = {
  added_tokens: [],
  normalizer: null,
  pre_tokenizer: { type: 'Split', pattern: { Regex: '.' }, behavior: 'Isolated', invert: true },
  post_processor: null,
  decoder: null,
  model: {
    type: 'Unigram',
    unk_id: 0,
    vocab: Array.from({ length: ENDLESS_ID + 1 }, (_, id) => [
      id === ENDLESS_ID ? ENDLESS : (SYMBOLS[id] ?? `<${id}>`),
      0,
    ]),
  },
}

/** By their paths on the model hub, which are those in the model's folder too. */
export const TINY_MODEL = new Map(
  Object.entries({
    'config.json': JSON.stringify({ model_type: 'style_text_to_speech_2' }),
    'tokenizer.json': JSON.stringify(tokenizer),
    'tokenizer_config.json': JSON.stringify({
      tokenizer_class: 'PreTrainedTokenizer',
      model_max_length: 512,
    }),
    'onnx/model_fp16.onnx': encode({ 1: 8, 7: graph, 8: { 2: 13 } }),
  }).map(([file, content]) => [file, Buffer.from(content)]),
)

export const MODEL_FOLDER = 'onnx-community/Kokoro-82M-v1.0-ONNX'

/** Answers a folder for `voiceModelDir`, from which the real runtime speaks at once, if not in words. */
export function writeTinyModel(
  cacheDir = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'voice-')),
): string {
  for (const [file, content] of TINY_MODEL) {
    const path = join(cacheDir, MODEL_FOLDER, file)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, content)
  }
  return cacheDir
}

export function samplesOf(wav: Buffer | null | undefined): number[] {
  if (wav?.toString('latin1', 8, 12) !== 'WAVE') throw new Error('This is no WAV.')
  return [...new Float32Array(Uint8Array.from(wav.subarray(44)).buffer)]
}
