/** The page's timer. The badge starts none of its own, so that the page can cancel all at once. */
export type Later = (ms: number, run: () => void) => void

export type Alignment = 'left' | 'center' | 'right'

/** A badge for as long as it is on the page. */
export interface SocialsMountState {
  /** Comes into view with the class `shown`. */
  root: HTMLElement
  /** Measures the accounts, so they must be displayed, and shapes the background without animating it. */
  setup?(): void
  /** Turns to this account, counted round. */
  go(index: number): void
  /** Right after showing. */
  enter?(): void
  /** Before hiding. Answers how long to wait with the exit. */
  leave?(): number
}
