/** A patch that cannot be taken. The message is one complete sentence that the streamer reads. */
class SettingsValidationError extends Error {
  readonly code = 'ERR_INVALID_SETTINGS'
}

export function validationError(message: string): SettingsValidationError {
  return new SettingsValidationError(message)
}

export function isValidationError(error: unknown): error is SettingsValidationError {
  return error instanceof Error && 'code' in error && error.code === 'ERR_INVALID_SETTINGS'
}

/** Told what was wrong with a record that was left out. */
export type OnDropped = (error: SettingsValidationError) => void

/** For normalisers that refuse bad records: with `onDropped` they leave them out and go on. */
export interface DropOptions {
  onDropped?: OnDropped
}

export function refuse(message: string, onDropped?: OnDropped): void {
  const error = validationError(message)
  if (!onDropped) throw error
  onDropped(error)
}

/** What `read` returns, or undefined when it refuses the record and the caller can do without. */
export function readOrDrop<T>(read: () => T, onDropped?: OnDropped): T | undefined {
  try {
    return read()
  } catch (error) {
    if (!onDropped || !isValidationError(error)) throw error
    onDropped(error)
    return undefined
  }
}
