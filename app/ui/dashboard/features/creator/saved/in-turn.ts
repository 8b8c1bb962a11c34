import { Refusal } from '#contracts/api.ts'
import { createTurns } from '#contracts/in-turn.ts'

/** The builder asks the server one thing at a time, so each write starts from the answer to the one before. */
export const inTurn = createTurns()

/** The server's own words for a no; `unanswered` when it could not be reached. */
export function failureText(error: unknown, unanswered: string): string {
  return error instanceof Refusal ? error.message || 'Zintra could not finish that.' : unanswered
}
