import { expect, test } from 'vitest'
import { createWriterRevisions, parseSettingsWriteOrder } from './write-order.ts'

const headers = (writer?: string, revision?: string) => ({
  ...(writer !== undefined && { 'x-zintra-settings-writer': writer }),
  ...(revision !== undefined && { 'x-zintra-settings-revision': revision }),
})

test.each([
  ['only a writer', 'panel-one', undefined],
  ['only a revision', undefined, '1'],
  ['a writer of 7 characters', 'panel-1', '1'],
  ['a writer of 81 characters', 'a'.repeat(81), '1'],
  ['a writer that begins with a hyphen', '-panel-one', '1'],
  ['a leading zero', 'panel-one', '01'],
  ['11 digits', 'panel-one', '12345678901'],
  ['a sign', 'panel-one', '-1'],
])('refuses %s', (_case, writer, revision) => {
  expect(() => parseSettingsWriteOrder(headers(writer, revision))).toThrow('Invalid settings write order')
})

test('reads an order, and none where both headers are blank', () => {
  expect(parseSettingsWriteOrder(headers(' panel-one ', '9999999999'))).toEqual({
    writer: 'panel-one',
    revision: 9_999_999_999,
  })
  expect(parseSettingsWriteOrder(headers('panel-one', '0'))).toEqual({ writer: 'panel-one', revision: 0 })
  expect(parseSettingsWriteOrder(headers(' ', ''))).toBeUndefined()
})

test('a writer is forgotten half an hour after its last write, or when 64 others have written since', () => {
  let time = 0
  const revisions = createWriterRevisions({ monotonicNow: () => time })
  const isStale = (writer: string, revision: number) => revisions.isStale({ writer, revision })

  revisions.record({ writer: 'panel-one', revision: 5 })
  expect([4, 5, 6].map(revision => isStale('panel-one', revision))).toEqual([true, true, false])
  time = 30 * 60_000 - 1
  expect(isStale('panel-one', 1)).toBe(true)
  time += 1
  expect(isStale('panel-one', 1)).toBe(false)

  revisions.record({ writer: 'panel-one', revision: 1 })
  for (let other = 0; other < 63; other++) revisions.record({ writer: `other-${other}`, revision: 1 })
  revisions.record({ writer: 'panel-one', revision: 2 })
  revisions.record({ writer: 'other-63', revision: 1 })
  expect([isStale('panel-one', 2), isStale('other-0', 1), isStale('other-1', 1)]).toEqual([true, false, true])
})
