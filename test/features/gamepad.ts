import type { Frame, Page } from 'playwright-core'

/** Pads for a page, in the place of the browser's own list. */

interface PadInput {
  /** Values by the index of the standard layout; the rest is released. */
  buttons?: Record<number, number>
  axes?: number[]
}

interface Rig {
  pads: Array<object | null>
  reads: number
}

type Rigged = typeof window & { padRig: Rig }

/** Before the page is opened. Reaches its frames too. */
export async function injectGamepads(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const rig: Rig = { pads: [null, null, null, null], reads: 0 }
    Object.assign(window, { padRig: rig })
    navigator.getGamepads = () => {
      rig.reads++
      return [...rig.pads] as Gamepad[]
    }
  })
}

export const padListReads = (page: Page) => page.evaluate(() => (window as Rigged).padRig.reads)

export async function plugIn(page: Page | Frame, id: string, index = 0) {
  await page.evaluate(
    pad => {
      const gamepad = { ...pad, connected: true, buttons: [], axes: [] }
      ;(window as Rigged).padRig.pads[pad.index] = gamepad
      dispatchEvent(Object.assign(new Event('gamepadconnected'), { gamepad }))
    },
    { id, index },
  )
  return {
    hold: ({ buttons = {}, axes = [] }: PadInput) =>
      page.evaluate(
        ({ index, ...input }) => void Object.assign((window as Rigged).padRig.pads[index]!, input),
        {
          index,
          axes,
          buttons: Array.from({ length: 19 }, (_, at) => ({
            value: buttons[at] ?? 0,
            pressed: buttons[at] === 1,
          })),
        },
      ),
    unplug: () =>
      page.evaluate(index => {
        const [gamepad] = (window as Rigged).padRig.pads.splice(index, 1, null)
        dispatchEvent(Object.assign(new Event('gamepaddisconnected'), { gamepad }))
      }, index),
  }
}
