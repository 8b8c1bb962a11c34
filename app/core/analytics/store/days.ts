/** Local midnight, by the calendar: not every day has 24 hours. */
export function startOfDay(now: number, daysAgo: number): number {
  const today = new Date(now)
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() - daysAgo).getTime()
}

/** As 2026-12-31 20:15:00, which spreadsheets take for a time. */
export function localTime(time: number): string {
  const shifted = new Date(time - new Date(time).getTimezoneOffset() * 60_000)
  return shifted.toISOString().slice(0, 19).replace('T', ' ')
}

export const localDay = (time: number) => localTime(time).slice(0, 10)
