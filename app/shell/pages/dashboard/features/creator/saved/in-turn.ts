import { Refusal } from '../../../../../../contracts/api.ts'

let last: Promise<unknown> = Promise.resolve()

/** The builder asks the server one thing at a time, so each write starts from the answer to the one before. */
export function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const result = last.then(work)
  // Its failure is the caller's to show, and must not hold up the next.
  last = Promise.allSettled([result])
  return result
}

/** The server's own words for a no; `unanswered` when it could not be reached. */
export function failureText(error: unknown, unanswered: string): string {
  return error instanceof Refusal ? error.message || 'Zintra could not finish that.' : unanswered
}
