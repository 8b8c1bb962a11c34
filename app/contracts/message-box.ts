/** What our own message box is asked to show. It comes as JSON in the address of its page. */
export interface Question {
  message: string
  detail?: string
  /** A file's path to confirm or change. */
  path?: string
  buttons: string[]
  /** Pressed by the Enter key. */
  defaultButton: number
}

export interface Answer {
  button: number
  path?: string
}
