/** What the page that draws the sample hands in: WebP pictures in Base64. */
export interface Pictures {
  doors: string[]
  /** Each is a list of frames. */
  levels: string[][]
}

export const LEVEL_SIZE = 720
export const LEVEL_SECONDS = 6
export const FRAMES_PER_SECOND = 12
