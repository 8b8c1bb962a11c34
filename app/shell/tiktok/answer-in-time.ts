/** A page that hangs never answers, and nothing can make it. Whoever asked has to go on. */
export async function answerInTime<Answer>(
  answer: Promise<Answer>,
  limitMs: number,
): Promise<Answer | 'late'> {
  const late = Promise.withResolvers<'late'>()
  const timer = setTimeout(() => late.resolve('late'), limitMs).unref()
  try {
    return await Promise.race([answer, late.promise])
  } finally {
    clearTimeout(timer)
  }
}
