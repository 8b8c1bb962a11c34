/**
 * Small things that the dashboard keeps between its starts and that are no settings. A damaged profile or a full disk
 * may refuse them; that must not keep the page from drawing, or a click from working.
 */

export function recall(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch (error) {
    console.warn(`"${key}" could not be read:`, error)
    return null
  }
}

export function remember(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch (error) {
    console.warn(`"${key}" holds only until the window closes:`, error)
  }
}
