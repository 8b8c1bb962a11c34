import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { isAbsolute, join } from 'node:path'

const GIT_TIMEOUT_MS = 2000

export function sanitizeCommitHash(value: unknown): string | null {
  const hash = String(value).trim().toLowerCase()
  return /^[0-9a-f]{7,40}$/.test(hash) ? hash : null
}

/** Without git itself, which may be missing and takes its time to start. */
function readFromFiles(root: string): string | null {
  const read = (name: string) => readFileSync(join(root, '.git', name), 'utf8').trim()
  const head = read('HEAD')
  const reference = /^ref: *(.+)$/.exec(head)?.[1]
  if (!reference) return sanitizeCommitHash(head)
  if (reference.includes('..') || isAbsolute(reference)) return null
  try {
    return sanitizeCommitHash(read(reference))
  } catch {
    // Git moves the references that rarely change into one file.
    const packed = read('packed-refs').split(/\r?\n/)
    return sanitizeCommitHash(packed.find(line => line.endsWith(` ${reference}`))?.split(' ')[0])
  }
}

function askGit(root: string): string | null {
  const output = execFileSync('git', ['rev-parse', '--short=12', 'HEAD'], {
    cwd: root,
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'ignore'],
    timeout: GIT_TIMEOUT_MS,
  })
  return sanitizeCommitHash(output)
}

/** The first 12 digits of the commit that the source tree stands on; null outside of one. */
export function resolveGitCommitHash(root: string): string | null {
  for (const source of [readFromFiles, askGit]) {
    try {
      const hash = source(root)
      if (hash) return hash.slice(0, 12)
    } catch {
      // No repository that this source can read.
    }
  }
  return null
}
