import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { BuildInfo } from '#contracts/bridge.ts'
import { type JsonRecord, recordOf } from '#contracts/readers.ts'
import { resolveGitCommitHash, sanitizeCommitHash } from './git-commit.ts'

/** Written by `scripts/build-info.ts` when an installer is made. A source tree has none and looks for itself. */
export const BUILD_INFO_PATH = join(import.meta.dirname, 'build-info.json')

export interface BuildSources {
  version: string
  sourceRoot: string
  /** Its file time stands in for the time of the build. */
  datedFile: string
}

function readBundledBuildInfo(path: string): JsonRecord {
  try {
    const stored: unknown = JSON.parse(readFileSync(path, 'utf8'))
    return recordOf(stored)
  } catch {
    return {}
  }
}

function normalizeBuildTimestamp(value: unknown): string | null {
  const time = new Date(String(value))
  return Number.isNaN(time.getTime()) ? null : time.toISOString()
}

export function createBuildId({ version, commitHash, buildTimestamp }: Omit<BuildInfo, 'buildId'>): string {
  const minute = buildTimestamp?.replace(/\D/g, '').slice(0, 12)
  return [version, commitHash ?? 'nogit', minute ?? 'notime'].join('-')
}

export function readBuildInfo(sources: BuildSources, path = BUILD_INFO_PATH): BuildInfo {
  const stored = readBundledBuildInfo(path)
  const { version, sourceRoot, datedFile } = sources
  const commitHash = sanitizeCommitHash(stored.commitHash) ?? resolveGitCommitHash(sourceRoot)
  const buildTimestamp =
    normalizeBuildTimestamp(stored.buildTimestamp) ??
    statSync(datedFile, { throwIfNoEntry: false })?.mtime.toISOString() ??
    null
  const build = { version, commitHash, buildTimestamp }
  const isPrintable = typeof stored.buildId === 'string' && /^[\w.+-]{1,80}$/.test(stored.buildId)
  return { ...build, buildId: isPrintable ? String(stored.buildId) : createBuildId(build) }
}
