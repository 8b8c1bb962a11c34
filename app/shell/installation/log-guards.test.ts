import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const GUARDED = `
  import { installLogGuards } from ${JSON.stringify(import.meta.resolve('./log-guards.ts'))}
  installLogGuards()
`

const TALKER = `${GUARDED}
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

test.runIf(process.platform === 'linux')('nor when its terminal has been closed', async () => {
  const folder = process.env.ZINTRA_USER_DATA_ROOT!
  const [program, proof] = [join(folder, 'farewell.mjs'), join(folder, 'still-here')]
  writeFileSync(
    program,
    `${GUARDED}
     import { writeFileSync } from 'node:fs'
     const waiting = setInterval(() => {}, 1000)
     process.on('SIGHUP', () => {
       console.log('Where has everybody gone?')
       console.error('Hello?')
       setTimeout(() => {
         writeFileSync(${JSON.stringify(proof)}, '')
         clearInterval(waiting)
       }, 100)
     })
     console.log('ready')`,
  )
  const terminal = spawn('script', ['--quiet', '--command', `${process.execPath} ${program}`, '/dev/null'])
  await once(terminal.stdout, 'data')
  terminal.kill('SIGKILL')
  await expect.poll(() => existsSync(proof)).toBe(true)
})
