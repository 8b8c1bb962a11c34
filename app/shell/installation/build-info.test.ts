import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { readBuildInfo } from './build-info.ts'

// Git is given two seconds, which a busy machine may need to start it.
vi.mock('node:child_process', async original => {
  const real = await original<typeof import('node:child_process')>()
  const execFileSync = (program: string, args: string[], options: object) =>
    real.execFileSync(program, args, { ...options, timeout: 0 })
  return { ...real, execFileSync }
})

const HASH = '0123456789abcdef0123456789abcdef01234567'
const SHORT = HASH.slice(0, 12)

/** A folder with these files, all of them last changed at a time that shows in a build id. */
function folderOf(files: Record<string, string>): string {
  const root = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'build-'))
  for (const [name, content] of Object.entries({ 'package.json': '{}', ...files })) {
    const path = join(root, name)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, content)
    utimesSync(path, new Date('2026-03-01T10:20:30Z'), new Date('2026-03-01T10:20:30Z'))
  }
  return root
}

function buildOf(files: Record<string, string>) {
  const root = folderOf(files)
  const sources = { version: '1.2.3', sourceRoot: root, datedFile: join(root, 'package.json') }
  return readBuildInfo(sources, join(root, 'build-info.json'))
}

test.each([
  ['a detached commit', { HEAD: `${HASH}\n` }, SHORT],
  ['a branch', { HEAD: 'ref: refs/heads/main\n', 'refs/heads/main': `${HASH}\n` }, SHORT],
  [
    'a packed branch',
    {
      HEAD: 'ref: refs/heads/main\n',
      'packed-refs': `# pack-refs\n${'f'.repeat(40)} refs/heads/main2\n${HASH} refs/heads/main\n^${'e'.repeat(40)}\n`,
    },
    SHORT,
  ],
  ['a reference that leaves the repository', { HEAD: 'ref: ../../secret\n', '../secret': HASH }, null],
  ['nothing readable', { HEAD: 'garbage' }, null],
])('the commit of a source tree: %s', (_name, git, commitHash) => {
  const files = Object.fromEntries(Object.entries(git).map(([name, text]) => [join('.git', name), text]))
  expect(buildOf(files)).toEqual({
    version: '1.2.3',
    commitHash,
    buildTimestamp: '2026-03-01T10:20:30.000Z',
    buildId: `1.2.3-${commitHash ?? 'nogit'}-202603011020`,
  })
})

test('a work tree, whose repository lies elsewhere, is left to git itself', () => {
  const root = folderOf({})
  const git = (...args: string[]) => execFileSync('git', ['-C', root, ...args], { encoding: 'utf8' }).trim()
  const author = ['-c', 'user.name=Test', '-c', 'user.email=test@localhost']
  git('init', '--quiet')
  git(...author, 'commit', '--quiet', '--allow-empty', '--message', 'First')
  git('worktree', 'add', '--quiet', join(root, 'other'))

  const sources = { version: '1.2.3', sourceRoot: join(root, 'other'), datedFile: 'missing' }
  const commitHash = git('rev-parse', 'HEAD').slice(0, 12)
  expect(readBuildInfo(sources, 'missing')).toEqual({
    version: '1.2.3',
    commitHash,
    buildTimestamp: null,
    buildId: `1.2.3-${commitHash}-notime`,
  })
})

test('an installed build knows itself, and only what can be used counts', () => {
  const stored = {
    commitHash: ' ABCDEF1 ',
    buildTimestamp: '2026-01-02T03:04:05+01:00',
    buildId: '1.2.3-rc_1+x',
  }
  expect(buildOf({ 'build-info.json': JSON.stringify({ version: '9', ...stored }) })).toEqual({
    version: '1.2.3',
    commitHash: 'abcdef1',
    buildTimestamp: '2026-01-02T02:04:05.000Z',
    buildId: '1.2.3-rc_1+x',
  })

  const unusable = { commitHash: 'abcdeg1', buildTimestamp: 'yesterday', buildId: 'a b' }
  expect(buildOf({ 'build-info.json': JSON.stringify(unusable) }).buildId).toBe('1.2.3-nogit-202603011020')
})
