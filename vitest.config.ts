import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['app/**/*.test.{ts,tsx}', 'scripts/**/*.test.ts', 'test/**/*.test.ts'],
    setupFiles: ['test/setup.ts'],
    // Our programs say a lot that only a failure makes interesting.
    silent: 'passed-only',
    testTimeout: 30_000,
    hookTimeout: 60_000,
    // For a machine that is busy with other things; a condition that holds costs no time.
    expect: { poll: { timeout: 20_000 } },
  },
})
