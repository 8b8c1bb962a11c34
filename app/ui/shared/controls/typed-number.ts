import { latinDigits } from '#contracts/digits.ts'

const THOUSANDS = (10_000).toLocaleString()
const DECIMAL_SIGN = (0.5).toLocaleString().includes(',') ? ',' : '.'
/** Of the two signs that can also begin a fraction, the one that parts thousands here. In France that is neither. */
const GROUP_SIGN = THOUSANDS.includes('.') ? '.' : DECIMAL_SIGN === '.' && ','

const GROUPED = /^-?[1-9]\d{0,2}([,.'’ ])((?:\d{2,3}\1)*)\d{3}((?!\1)[.,]\d+)?$/

/**
 * A number as people write it: "25,000", "1 000 000", "2,5", also as Japanese, Arabic and Persian keyboards type it. Not
 * `Number` alone, which takes an empty text for 0 and knows "1e3" and "0x10".
 */
export function readTypedNumber(typed: string, isWhole = true): number {
  const text = latinDigits(typed).normalize('NFKC').replace('\u066b', '.').replaceAll('\u066c', "'").trim()
  const [, separator = '', more, fraction] = GROUPED.exec(text) ?? []
  // Where fractions are taken, "1.440" is what the system's language makes of it. All else can mean only one thing.
  const isFraction = !isWhole && !more && !fraction && /[.,]/.test(separator) && separator !== GROUP_SIGN
  const number = (isFraction ? text : text.replaceAll(separator, '')).replace(',', '.')
  const plain = isWhole ? /^-?\d+$/ : /^-?(\d+\.?\d*|\.\d+)$/
  return plain.test(number) ? Number(number) : Number.NaN
}

/** As a field shows it, which has to read it back. */
export const spellNumber = (value: number) => String(value).replace('.', DECIMAL_SIGN)
