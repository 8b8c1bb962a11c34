/** How an engine tells and awaits the time, so that a test can drive hours in a millisecond. */
export interface Clock {
  now(): number
  setTimeout: typeof setTimeout
  clearTimeout: typeof clearTimeout
}
