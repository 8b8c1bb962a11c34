import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const TALKER = `
  import { installLogGuards } from ${JSON.stringify(join(import.meta.dirname, 'log-guards.ts'))}
  installLogGuards()
  process.on('message', text => {
    console.log(text)
    console.error(text)
    process.send(text)
  })
`

test('a process goes on when nobody is left to read what it prints', async () => {
  const child = spawn(process.execPath, ['--input-type=module', '--eval', TALKER], {
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  })
  child.stdout!.destroy()
  child.stderr!.destroy()
  for (const text of ['one', 'two', 'three']) {
    child.send(text)
    expect(await Promise.race([once(child, 'message'), once(child, 'exit')])).toEqual([text, undefined])
  }
  child.kill()
})
