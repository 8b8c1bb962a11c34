import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDashboardAutosave } from './autosave.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** A panel with one text, whose writes end when the test says so. */
function createPanel() {
  const writes: Array<{ text: string; succeed(result?: unknown): void; fail(error: Error): void }> = []
  const panel = {
    text: '',
    read: vi.fn(() => panel.text),
    persist: (text: string) =>
      new Promise((succeed, fail) => {
        writes.push({ text, succeed, fail })
      }),
    accepted: vi.fn(),
    failed: vi.fn(),
  }
  const autosave = createDashboardAutosave(panel)
  const type = (text: string, immediate?: boolean) => {
    panel.text = text
    return autosave.edit(immediate)
  }
  const settle = () => vi.advanceTimersByTimeAsync(0)
  return { ...autosave, panel, writes, type, settle }
}

test('a run of edits is one write, 260 ms after the last', async () => {
  const { type, writes, panel } = createPanel()
  for (const text of ['a', 'ab', 'abc']) {
    void type(text)
    await vi.advanceTimersByTimeAsync(100)
  }
  await vi.advanceTimersByTimeAsync(159)
  expect(writes).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(writes).toMatchObject([{ text: 'abc' }])

  writes[0]!.succeed()
  await vi.advanceTimersByTimeAsync(1000)
  expect(writes).toHaveLength(1)
  expect(panel.accepted.mock.calls).toEqual([['abc']])
})

test('writes follow one another, and only the newest edit counts as accepted', async () => {
  const { type, writes, panel, settle } = createPanel()
  const saves = ['one', 'two', 'three'].map(text => type(text, true))
  for (const text of ['one', 'two', 'three']) {
    await settle()
    expect(writes.at(-1)!.text).toBe(text)
    expect(panel.accepted).not.toHaveBeenCalled()
    writes.at(-1)!.succeed({ saved: text })
  }
  await Promise.all(saves)
  expect(panel.accepted.mock.calls).toEqual([[{ saved: 'three' }]])
})

test('everybody who waits for an edit shares its one write', async () => {
  const { type, flush, writes, settle } = createPanel()
  void type('text')
  const waiting = [flush(), flush()]
  await settle()
  expect(writes).toHaveLength(1)
  writes[0]!.succeed()
  await Promise.all([...waiting, flush()])
  expect(writes).toHaveLength(1)
})

test('what could not be written stays unsaved, and the next flush writes the text of that moment', async () => {
  const { type, flush, canHydrate, writes, panel, settle } = createPanel()
  const error = new Error('Disk full')
  const save = type('text', true)
  await settle()
  writes[0]!.fail(error)
  await save
  expect(panel.failed.mock.calls).toEqual([[error]])
  expect(canHydrate()).toBe(false)

  panel.text = 'text, mended'
  const saved = flush()
  await settle()
  writes[1]!.succeed()
  await saved
  expect(writes[1]!.text).toBe('text, mended')
  expect(canHydrate()).toBe(true)
})

test('a panel that cannot say what to write fails its flush and writes nothing', async () => {
  const { type, flush, writes, panel } = createPanel()
  const error = new Error('No name')
  panel.read.mockImplementation(() => {
    throw error
  })
  void type('text')
  await expect(flush()).rejects.toBe(error)
  expect(panel.failed.mock.calls).toEqual([[error]])
  expect(writes).toEqual([])
})

test('loaded settings replace what stands in a panel only while nobody has edited it', async () => {
  const { type, prepareForSettingsReload, canHydrate, writes, settle } = createPanel()
  const untouched = await prepareForSettingsReload()
  expect([untouched, canHydrate(untouched), canHydrate(null)]).toEqual([0, true, false])

  void type('text')
  expect(canHydrate(untouched)).toBe(false)
  const overtaken = prepareForSettingsReload()
  await settle()
  void type('more text')
  writes[0]!.succeed()
  await settle()
  writes[1]!.succeed()
  expect(await overtaken).toBeNull()

  expect([canHydrate(untouched), canHydrate(await prepareForSettingsReload())]).toEqual([false, true])

  void type('lost', true)
  const failed = prepareForSettingsReload()
  await settle()
  writes[2]!.fail(new Error('Disk full'))
  expect(await failed).toBeNull()
})
