const MAX_LENGTH = 512

/** The address in its normal form, if it is https on exactly one of the hosts. A port makes it another host. */
export function acceptAddress(value: unknown, hosts: readonly string[], base?: string): string | undefined {
  const url = typeof value === 'string' && value ? URL.parse(value, base) : null
  const isAccepted = url?.protocol === 'https:' && hosts.includes(url.host) && url.href.length <= MAX_LENGTH
  return isAccepted ? url.href : undefined
}
