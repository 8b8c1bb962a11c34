export const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}]/u

/**
 * For a name or a date in the middle of a line: one in Arabic would carry off the words and numbers beside it. Arabic
 * dates may have no letters, but marks between their figures.
 */
export const isolated = (text: string) =>
  RIGHT_TO_LEFT.test(text) || text.includes('\u200f') ? `\u2068${text}\u2069` : text
