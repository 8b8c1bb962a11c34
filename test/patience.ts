/**
 * How long any one wait of a test may last. A condition that holds costs no time, so this is made for a slow
 * machine that is busy with other things. Whoever expects failures can lower it: `ZINTRA_TEST_PATIENCE=15`, which
 * `npm test` does by itself when a file is named. With less, some tests can't pass.
 */
export const PATIENCE_MS = Number(process.env.ZINTRA_TEST_PATIENCE ?? 60) * 1000

/** How long a whole test may last. Longer than a wait, which can say what it waited for; and work takes its time. */
export const TEST_LIMIT_MS = 3 * Math.max(PATIENCE_MS, 60_000)
