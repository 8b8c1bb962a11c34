import { expect, it } from 'vitest'
import { commandText, withPlainPrefix } from './command-text.ts'

it.each([
  ['！join', '!join'],
  ['\u200E!join\u200F', '!join'],
  ['!JOİN', '!join'],
  ['!katıl', '!katil'],
  ['!KATIL', '!katil'],
  ['!Größe', '!grösse'],
  ['!GRÖSSE', '!grösse'],
  ['!GRÖẞE', '!grösse'],
  ['!ΓΕΙΑΣ', '!γειας'],
  ['!جائزة١', '!جائزة1'],
  [' !join!! ', '!join'],
  ['!chat  start', '!chat start'],
  ['!hi! all', '!hi all'],
  ['。ヘルプ', '.ヘルプ'],
  ['!cafe\u0301', '!café'],
  ['!!', '!!'],
])('reads %j as %j', (line, command) => {
  expect(commandText(line)).toBe(command)
})

it('leaves all but the first sign as it was typed', () => {
  expect(withPlainPrefix('\u200E．Ｈello ！')).toBe('.Ｈello ！')
})
