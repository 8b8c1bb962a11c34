import { readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { BUILD_INFO_PATH, createBuildId } from '#shell/installation/build-info.ts'
import { resolveGitCommitHash } from '#shell/installation/git-commit.ts'

/** Run before an installer is made: an installed build has no source tree to tell what it was made from. */
const root = dirname(import.meta.dirname)
const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
const build = { version, commitHash: resolveGitCommitHash(root), buildTimestamp: new Date().toISOString() }
writeFileSync(BUILD_INFO_PATH, `${JSON.stringify({ ...build, buildId: createBuildId(build) }, null, 2)}\n`)
