import { readNumber } from '#contracts/readers.ts'

export const DEFAULT_PORT = 3000

/** A port that somebody typed. One that can't be served must not keep the application from starting. */
export function readPort(value: unknown): number {
  const port = readNumber(value)
  if (port !== undefined && Number.isInteger(port) && port >= 1 && port <= 65_535) return port
  console.warn(`[DORVANE] ${JSON.stringify(value)} is no port, using ${DEFAULT_PORT}`)
  return DEFAULT_PORT
}
