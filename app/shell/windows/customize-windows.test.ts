import type { EventEmitter } from 'node:events'
import { expect, test } from 'vitest'
import { BrowserWindow } from '#desktop/index.ts'
import { openCustomize } from './customize-windows.ts'

test('a window whose page dies before it is there holds nobody up', async () => {
  const dashboard = new BrowserWindow({ show: false })
  for (let time = 0; time < 2; time++) {
    const opening = openCustomize('chat-feed', dashboard)
    const [, customize] = BrowserWindow.getAllWindows()
    ;(customize!.webContents as unknown as EventEmitter).emit(
      'render-process-gone',
      {},
      { reason: 'crashed' },
    )
    expect(BrowserWindow.getAllWindows()).toEqual([dashboard])
    await opening
  }
  dashboard.destroy()
})
