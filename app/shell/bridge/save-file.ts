import { writeFile } from 'node:fs/promises'
import { basename, dirname } from 'node:path'

/** Where the streamer chose. Each way it can fail is a sentence for them. */
export async function saveFile(
  path: string,
  data: string | Buffer | Uint8Array[],
  flag = 'w',
): Promise<void> {
  try {
    await writeFile(path, data, { flag })
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException
    const reasons: Record<string, string> = {
      EACCES: `Zintra may not write to ${dirname(path)}.`,
      // How Windows says that a spreadsheet is open in the program that shows it.
      EBUSY: 'Another program has this file open. Close it there, then save again.',
      EEXIST: 'There is a file of that name already.',
      ENOENT: `There is no folder ${dirname(path)}.`,
      ENOSPC: 'The disk is full.',
      EPERM: `Zintra may not write to ${dirname(path)}.`,
    }
    throw new Error(`${basename(path)} was not saved. ${reasons[code ?? ''] ?? message}`)
  }
}
