const UNSPACED_SCRIPT =
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}\p{sc=Lao}\p{sc=Myanmar}\p{sc=Khmer}]/u

const MAX_REPEAT_LETTERS = 3
/** Large round numbers must keep their value. */
const MAX_REPEAT_DIGITS = 11

export function looksLikeSpam(text: string): boolean {
  if (/^\p{N}{1,10}$/u.test(text)) return false
  const characters = [...text]
  const { length } = characters
  const unique = new Set(text.toLowerCase()).size
  if (unique <= 1 || (length >= 5 && unique <= 2) || (length >= 20 && unique <= 5)) return true

  const isSpaced = characters.filter(character => UNSPACED_SCRIPT.test(character)).length <= length / 2
  const spaces = characters.filter(character => character === ' ').length
  return isSpaced && ((length >= 30 && spaces === 0) || (length >= 50 && spaces <= 1))
}

export function squashRepeats(text: string): string {
  let kept = ''
  let previous = ''
  let run = 0
  for (const character of text) {
    const lower = character.normalize('NFKC').toLowerCase()
    run = lower === previous ? run + 1 : 1
    previous = lower
    if (run <= (/\p{N}/u.test(character) ? MAX_REPEAT_DIGITS : MAX_REPEAT_LETTERS)) kept += character
  }
  return kept
}
