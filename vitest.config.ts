import { globSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'
import { isHeavy } from '#test/lanes.ts'
import { PATIENCE_MS, TEST_LIMIT_MS } from '#test/patience.ts'

const TESTS = ['{app,scripts,test}/**/*.test.{ts,tsx}']
const heavy = globSync(TESTS)
  .filter(isHeavy)
  .map(file => file.replaceAll('\\', '/'))

/** Each has a browser and keeps most of a core busy, at times two. On two cores there is one. */
const HEAVY_WORKERS = Math.max(1, Math.floor(availableParallelism() * 0.75))

const everyLane = {
  setupFiles: ['test/setup.ts'],
  testTimeout: TEST_LIMIT_MS,
  hookTimeout: TEST_LIMIT_MS,
  expect: { poll: { timeout: PATIENCE_MS } },
}

export default defineConfig({
  test: {
    globalSetup: ['test/build-pages.ts'],
    // Our programs say a lot that only a failure makes interesting.
    silent: 'passed-only',
    reporters: ['dot'],
    projects: [
      { extends: false, test: { ...everyLane, name: 'light', include: TESTS, exclude: heavy } },
      {
        extends: false,
        test: {
          ...everyLane,
          name: 'heavy',
          include: heavy,
          maxWorkers: HEAVY_WORKERS,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
