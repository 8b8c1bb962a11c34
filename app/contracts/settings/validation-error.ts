/** A patch that cannot be taken. The message is one complete sentence that the streamer reads. */
export class SettingsValidationError extends Error {
  readonly code = 'ERR_INVALID_SETTINGS'
}

export function validationError(message: string): SettingsValidationError {
  return new SettingsValidationError(message)
}

export function isValidationError(error: unknown): error is SettingsValidationError {
  return error instanceof Error && 'code' in error && error.code === 'ERR_INVALID_SETTINGS'
}
