import { expect, test } from 'vitest'
import { makeClip } from './clip.ts'
import type { ClipOptions } from './messages.ts'

const audioOf = (audio: Float32Array<ArrayBuffer>) => ({ audio, toWav: () => audio.buffer })

test.each<[string, number, ClipOptions, string[]]>([
  [' hi ', 1.1, {}, ['hi 1.100', 'hi. 1.100', 'hi. 1.133']],
  ['hi？', 9, {}, ['hi？ 2.000', 'hi？ 2.000']],
  ['hi', 1, { maxAttempts: 2 }, ['hi 1.000', 'hi. 1.000']],
  ['hi', 1, { maxAttempts: 0 }, ['hi 1.000']],
  ['hi', 1, { retryUntil: 0 }, ['hi 1.000']],
  [`${'a'.repeat(496)} bbbb`, 1, { maxAttempts: 1 }, [`${'a'.repeat(496)}... 1.000`]],
])(
  'invalid samples are tried again with a slightly different input, case %#',
  async (text, speed, options, expected) => {
    const tried: string[] = []
    async function generate(text: string, speed: number) {
      tried.push(`${text} ${speed.toFixed(3)}`)
      return audioOf(Float32Array.of(0.1, Number.NaN))
    }
    expect(await makeClip(generate, text, speed, options)).toBeNull()
    expect(tried).toEqual(expected)
  },
)

test('the first valid attempt is taken, and only its peaks are bent', async () => {
  const attempts = [Float32Array.of(), Float32Array.of(0.5, 0.9, 0.95, 1.2, -1.5), Float32Array.of(0)]
  const clip = await makeClip(async () => audioOf(attempts.shift()!), 'hi', 1, {})
  expect([...new Float32Array(clip!.buffer)]).toEqual(
    [0.5, 0.9, 0.94621, 0.99951, -1].map(level => expect.closeTo(level, 5)),
  )
})
