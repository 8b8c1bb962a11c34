/** Placeholder while the sections are written. */
export interface Settings {
  [section: string]: unknown
}
