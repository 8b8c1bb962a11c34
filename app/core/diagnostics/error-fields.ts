/**
 * Errors of the live client can carry headers, addresses and cookies. So they are read field by field, and never
 * turned into text as a whole.
 */

export const TRANSPORT_CODES = [
  'ECONNABORTED',
  'ECONNREFUSED',
  'ECONNRESET',
  'ENETUNREACH',
  'ENOTFOUND',
  'EPIPE',
  'ETIMEDOUT',
  'ERR_TLS_CERT_ALTNAME_INVALID',
  'SELF_SIGNED_CERT_IN_CHAIN',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
] as const

const MAX_NESTED = 8

/** Follows a path of fields. A read that throws counts as an absent field. */
export function field(value: unknown, ...path: string[]): unknown {
  try {
    return path.reduce((inner, key) => (inner as Record<string, unknown> | undefined)?.[key], value)
  } catch {
    return undefined
  }
}

function nestedErrors(error: object): unknown[] {
  try {
    // A lookup that asked several sources keeps their failures in its configuration.
    const list = field(error, 'errors') ?? field(error, 'config', 'requestErrs')
    return Array.isArray(list) ? list.slice(0, MAX_NESTED) : []
  } catch {
    return []
  }
}

/** The last two may be absent. The client's error event wraps what was thrown as `exception`. */
export function causesOf(error: object): unknown[] {
  return [...nestedErrors(error), field(error, 'cause'), field(error, 'exception')]
}
