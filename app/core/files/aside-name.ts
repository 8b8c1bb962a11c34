import { fileExists } from './file-exists.ts'

/** A free name beside a damaged file, under which it is kept for whoever wants to rescue something from it. */
export function asideName(path: string, now: number): string {
  const time = new Date(now).toISOString().replace(/[:.]/g, '-')
  const name = `${path}.corrupt-${time}`
  let free = name
  for (let count = 1; fileExists(free); count++) free = `${name}-${count}`
  return free
}
