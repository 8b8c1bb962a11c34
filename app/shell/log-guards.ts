/** Whoever reads our output, a terminal or a launcher, may go away. That must not end a running stream. */
export function installLogGuards(): void {
  for (const stream of [process.stdout, process.stderr]) {
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code !== 'EPIPE') throw error
    })
  }
}
