import { execFileSync, spawnSync } from 'node:child_process'
import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import {
  buildAutoItReleaseScript,
  buildAutoItScript,
  buildSendInputReleaseScript,
  buildSendInputScript,
} from './key-scripts.ts'

/** All the PowerShell there is. Its string ends at a line that begins with a quote, curly ones included. */
const SHAPE =
  /^\$ErrorActionPreference = 'Stop'\n\$ProgressPreference = 'SilentlyContinue'\nAdd-Type -TypeDefinition @'\n([^'‘’‚‛]+)\n'@\nexit \(\[(\w+)\]::(\w+\([\w", ]+\))\)$/

const folder = mkdtempSync(join(tmpdir(), 'zintra-keys-'))
const library = join(folder, `a\\b "c" $(calc) \n'@\n’@ é.dll`)
afterAll(() => rmSync(folder, { recursive: true }))

test('nothing but a known key and a number gets into a script, whatever a path holds', () => {
  for (const key of ['tab', 'constructor', 'a"); calc; ("', '']) {
    expect(() => buildSendInputScript(key, 100)).toThrow('unsupported-key')
    expect(() => buildAutoItScript(key, 100, library)).toThrow('unsupported-key')
  }
  expect(buildSendInputScript('a', '1); calc; (' as never)).toBe(buildSendInputScript('a', 100))
  expect(buildAutoItScript('a', 100, library)).toMatch(SHAPE)
})

const hasTools =
  process.platform === 'linux' && ['mcs', 'gcc'].every(tool => !spawnSync(tool, ['--version']).error)
if (!hasTools) console.warn('Skipped: the C# of the key presses is only run on Linux, with mono-mcs and gcc.')

describe.skipIf(!hasTools)('the C# as it is sent', () => {
  beforeAll(() => {
    const source = join(import.meta.dirname, 'recording-library.fixture.c')
    execFileSync('gcc', ['-shared', '-fPIC', '-nostdlib', '-w', '-o', 'user32.so', source], { cwd: folder })
    copyFileSync(join(folder, 'user32.so'), library)
    writeFileSync(
      join(folder, 'press.exe.config'),
      `<configuration><dllmap dll="user32.dll" target="${join(folder, 'user32.so')}"/></configuration>`,
    )
  })

  function run(script: string, refuse = '') {
    const [, source, type, call] = SHAPE.exec(script)!
    const main = `class Program { static int Main() { return ${type}.${call}; } }`
    writeFileSync(join(folder, 'press.cs'), `${source}\n${main}`)
    execFileSync('mcs', ['-langversion:5', '-warnaserror', 'press.cs'], { cwd: folder })
    const env = { ...process.env, LC_ALL: 'C.UTF-8', REFUSE: refuse }
    const { status, stdout } = spawnSync('mono', ['press.exe'], { cwd: folder, env, encoding: 'utf8' })
    const lines = [...stdout.matchAll(/^(\d+) (.*)$/gm)]
    const heldMs = Number(lines.at(-1)?.[1]) - Number(lines.at(-2)?.[1])
    return { status, calls: lines.map(line => line[2]), heldMs }
  }

  const record = (key: string, flags: number) =>
    `count=1 size=40 type=1 key=${key} scan=0 flags=${flags} time=0 extra=0`

  test.each([
    ['space', '0x20', 0],
    ['arrowleft', '0x25', 1],
    ['z', '0x5a', 0],
    ['7', '0x37', 0],
    ['f12', '0x7b', 0],
  ])('%s goes down, is held and comes up', (key, code, flags) => {
    const { status, calls, heldMs } = run(buildSendInputScript(key, 150))
    expect([status, ...calls]).toEqual([0, record(code, flags), record(code, flags + 2)])
    expect(heldMs).toBeGreaterThanOrEqual(149)
  })

  test.each([
    ['down', 20, 22],
    ['up', 21, 23],
    ['down up', 20, 22],
  ])('with %s refused, the key-up is still sent and the exit code tells', (refuse, standard, compatible) => {
    expect(run(buildSendInputScript('delete', 20), refuse)).toMatchObject({
      status: standard,
      calls: [record('0x2e', 1), record('0x2e', 3)],
    })
    expect(run(buildAutoItScript('arrowup', 20, library), refuse)).toMatchObject({
      status: compatible,
      calls: ['init', '{UP down} mode=0', '{UP up} mode=0'],
    })
  })

  test('the compatibility path finds its library under any name, and fails plainly without it', () => {
    const { status, calls, heldMs } = run(buildAutoItScript('f5', 150, library))
    expect([status, ...calls]).toEqual([0, 'init', '{F5 down} mode=0', '{F5 up} mode=0'])
    expect(heldMs).toBeGreaterThanOrEqual(149)
    expect(run(buildAutoItScript('f5', 20, join(folder, 'missing.dll')))).toMatchObject({
      status: 1,
      calls: [],
    })
  })

  test.each([
    ['', 0, 0],
    ['up', 21, 23],
  ])('a release sends the key-up alone (refused: "%s")', (refuse, standard, compatible) => {
    expect(run(buildSendInputReleaseScript('arrowdown'), refuse)).toMatchObject({
      status: standard,
      calls: [record('0x28', 3)],
    })
    expect(run(buildAutoItReleaseScript('w', library), refuse)).toMatchObject({
      status: compatible,
      calls: ['init', '{w up} mode=0'],
    })
  })
})
