/** Takes the window whose title is `mark` out of the taskbar and out of Alt+Tab, where the system has them. */
export async function leaveTaskbar(mark: string, putMark: () => Promise<unknown>): Promise<void> {
  try {
    if (process.platform === 'win32') await (await import('./windows.ts')).leaveTaskbar(mark, putMark)
    else if (process.env.DISPLAY) await (await import('./x11.ts')).leaveTaskbar(mark, putMark)
  } catch (error) {
    console.warn(`[SHELL] A hidden window stays in the taskbar: ${(error as Error).message}`)
  }
}
