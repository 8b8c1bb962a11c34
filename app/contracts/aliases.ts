import { textOf } from './readers.ts'

/** Text as it is compared and stored: one blank for every run of white space, none at the ends. */
export function compactText(value: unknown): string {
  return textOf(value).trim().replace(/\s+/g, ' ')
}

/**
 * Reads a name that settings files of any age may spell differently. The table lists what is accepted beside each
 * name itself; letter case and outer white space don't matter.
 */
export function aliasReader<Name extends string>(
  table: Record<Name, readonly string[]>,
): (value: unknown) => Name | undefined {
  const names = new Map<string, Name>()
  for (const [name, aliases] of Object.entries(table) as [Name, readonly string[]][]) {
    for (const alias of [name, ...aliases]) names.set(alias, name)
  }
  return value => names.get(compactText(value).toLowerCase())
}
