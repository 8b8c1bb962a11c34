import { win32 } from 'node:path'
import { expect, test, vi } from 'vitest'
import { findNameFault, readPath, withEnding } from './chromium/save-path.ts'

const PROPOSED = 'C:\\Users\\Zoë\\Downloads\\zintra-gifts.csv'

test.each([
  ['Gifts', 'C:\\Users\\Zoë\\Downloads\\Gifts.csv'],
  ['Stats v1.2', 'C:\\Users\\Zoë\\Downloads\\Stats v1.2.csv'],
  ['..\\Desktop\\y.CSV', 'C:\\Users\\Zoë\\Desktop\\y.CSV'],
  ['"D:\\My Streams\\may.csv"', 'D:\\My Streams\\may.csv'],
  ['%USERPROFILE%\\Desktop\\100%.csv', 'C:\\Users\\Zoë\\Desktop\\100%.csv'],
])('on Windows, "%s" means %s', (typed, meant) => {
  vi.stubEnv('USERPROFILE', 'C:\\Users\\Zoë')
  const file = withEnding(readPath(typed, PROPOSED, win32), PROPOSED, ['csv'], win32)
  vi.unstubAllEnvs()
  expect(file).toBe(meant)
  expect(findNameFault(file, win32)).toBeUndefined()
})

test.each(['Gifts?.csv', 'Stats 20:15.csv', 'nul.csv'])('Windows makes no file of the name "%s"', name => {
  expect(findNameFault(readPath(name, PROPOSED, win32), win32)).toBeTruthy()
})
