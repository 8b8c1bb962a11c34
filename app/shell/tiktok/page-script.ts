type Routine = (...args: never[]) => unknown

/**
 * A call of `routine` as a script for somebody else's page. Functions travel as text, so they may use nothing but
 * each other; arguments travel as JSON, so no text in them can change the script.
 */
export function scriptOf<Main extends Routine>(
  helpers: Routine[],
  routine: Main,
  ...args: Parameters<Main>
): string {
  return `(() => {\n${helpers.join('\n')}\nreturn (${routine})(...${JSON.stringify(args)})\n})()`
}
