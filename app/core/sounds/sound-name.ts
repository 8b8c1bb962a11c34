import { compactText } from '#contracts/aliases.ts'

const ENTITIES = [
  ['&amp;', '&'],
  ['&quot;', '"'],
  ['&#x27;', "'"],
  ['&#39;', "'"],
  ['&lt;', '<'],
  ['&gt;', '>'],
] as const

/** The name that lists show. */
export function capName(value: unknown, fallback: string): string {
  let name = compactText(value)
  for (const [entity, character] of ENTITIES) name = name.replaceAll(entity, character)
  return (name || fallback).slice(0, 120)
}

/** What of a name is safe in a file's name. */
export function fileBase(name: string, fallback = 'sound'): string {
  const safe = name.replace(/[^\w-]+/g, '-').replace(/^-+|(?<!-)-+$/g, '')
  return safe.slice(0, 48).toLowerCase() || fallback
}
