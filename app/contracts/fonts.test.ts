import { expect, test } from 'vitest'
import { FALLBACK_FAMILY, FONTS, resolveFont } from './fonts.ts'

test.each([
  ['Inter', 'inter'],
  [`"Inter", Arial, sans-serif`, 'inter'],
  [`'Bebas Neue', sans-serif`, 'bebas-neue'],
  ['bebasnue', 'bebas-neue'],
  [' Jakarta-Light ', 'plus-jakarta-sans'],
  ['Comic Sans', 'nunito'],
  ['constructor', 'nunito'],
  [null, 'nunito'],
  [{}, 'nunito'],
])('the stored font %j is %s', (stored, id) => {
  expect(resolveFont(stored).id).toBe(id)
})

test('every font is found by its id and by its family name', () => {
  for (const font of FONTS) {
    expect(resolveFont(font.id).id).toBe(font.id)
    expect(resolveFont(font.family).id).toBe(font.id)
  }
})

test('an unknown font becomes the preferred fallback, and Nunito when that is unknown too', () => {
  expect(resolveFont('Papyrus', 'rajdhani').id).toBe('rajdhani')
  expect(resolveFont('Papyrus', 'Papyrus').id).toBe('nunito')
})

test('the CSS stack names the font first, and Nunito only once', () => {
  expect(resolveFont('inter').cssFamily).toBe(`"Inter", ${FALLBACK_FAMILY}`)
  expect(resolveFont('nunito').cssFamily).toBe(FALLBACK_FAMILY)
})
