import { expect, onTestFinished, test, vi } from 'vitest'
import { normalizeButtonAction } from './actions.ts'
import { CONTROLLERS, detectControllerType, getController, getFriendlyName } from './controllers.ts'

function watchWarnings() {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  onTestFinished(() => warned.mockRestore())
  return warned
}

test.each([
  ['Xbox Wireless Controller (STANDARD GAMEPAD)', 'xbox', 'Xbox Controller', 0],
  ['Sony DualSense', 'ps5', 'PS5 DualSense', 0],
  ['PlayStation pad (XInput)', 'ps4', 'PlayStation', 0],
  ['An XInput pad with a very long name indeed (1)', 'xbox', 'An XInput pad with a very lo', 0],
  ['Wireless Controller (Vendor: 054c)', 'ps5', 'Wireless Controller', 1],
  ['', 'ps5', '', 1],
])('"%s" is taken for %s', (id, type, name, warnings) => {
  const warned = watchWarnings()
  expect([detectControllerType(id), getFriendlyName(id)]).toEqual([type, name])
  expect(warned).toHaveBeenCalledTimes(warnings)
})

test('a type that is none gives the PS5 pad, and says so', () => {
  const warned = watchWarnings()
  expect(getController('constructor').id).toBe('ps5')
  expect(warned.mock.calls[0]![0]).toContain('UNKNOWN_CONTROLLER_TYPE')
})

test.each([
  ['xbox', 15, 17],
  ['ps5', 17, 16],
  ['ps4', 15, 17],
] as const)(
  'every button of the %s pad is read, and lights the element of its own action',
  (type, buttons, lit) => {
    const { mapping, layout } = CONTROLLERS[type]
    const { visualMap, stockPressedMap, stockAssets } = layout.runtime
    const read = Object.values(mapping.buttons).map(normalizeButtonAction)
    const pressable = layout.elements.filter(({ kind }) => kind === 'button' || kind === 'stick')
    const fields = pressable.map(({ id, action, pressAction }) => [
      normalizeButtonAction((pressAction ?? action)!),
      id,
    ])

    expect(fields).toHaveLength(buttons)
    expect(visualMap.buttons).toEqual(Object.fromEntries(fields))
    expect(read).toEqual(expect.arrayContaining(Object.keys(visualMap.buttons)))
    expect(Object.values(stockPressedMap).filter(id => id in stockAssets)).toHaveLength(lit)
  },
)
