/** What a write tells when a pipe or a terminal has lost its other end. */
const READER_GONE = ['EPIPE', 'EIO']

/** Whoever reads our output, a terminal or a launcher, may go away. That must not end a running stream. */
export function installLogGuards(): void {
  for (const stream of [process.stdout, process.stderr]) {
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (!READER_GONE.includes(error.code ?? '')) throw error
    })
  }
}
