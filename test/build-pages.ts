import { execFileSync } from 'node:child_process'
import type { TestProject } from 'vitest/node'

function buildPages(): void {
  execFileSync(process.execPath, ['scripts/build.ts'])
}

/** Once before each run, so that every test sees the pages of the present source. */
export function setup(project: TestProject): void {
  buildPages()
  project.onTestsRerun(buildPages)
}
