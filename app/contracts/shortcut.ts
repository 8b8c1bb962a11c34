const MODIFIER_ORDER = ['Ctrl', 'Alt', 'Shift']
const MODIFIERS = new Map([
  ['ctrl', 'Ctrl'],
  ['control', 'Ctrl'],
  ['alt', 'Alt'],
  ['shift', 'Shift'],
])
const KEY = /^([a-z0-9]|f([1-9]|1\d|2[0-4])|num\d)$/

/** The one spelling of a key and what is held with it, such as `Ctrl+Alt+num5`, whether or not it may be chosen. */
export function canonicalShortcut(text: string): string | undefined {
  const modifiers = new Set<string>()
  let key = ''
  for (const token of text.split('+').map(part => part.trim().toLowerCase())) {
    const modifier = MODIFIERS.get(token)
    if (modifier && !modifiers.has(modifier)) modifiers.add(modifier)
    else if (!modifier && !key && KEY.test(token)) key = token.startsWith('num') ? token : token.toUpperCase()
    else return undefined
  }
  if (!key) return undefined
  return [...MODIFIER_ORDER.filter(modifier => modifiers.has(modifier)), key].join('+')
}
