import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { afterEach, expect, test, vi } from 'vitest'

const folder = process.env.ZINTRA_USER_DATA_ROOT!

/** An application of one window, which closes when it is asked for the second time. */
const program = join(folder, 'application.mjs')
writeFileSync(
  program,
  `import { app, BrowserWindow } from ${JSON.stringify(pathToFileURL(join(import.meta.dirname, 'index.ts')))}
   if (app.requestSingleInstanceLock()) {
     app.on('second-instance', () => console.log('started again'))
     app.on('will-quit', () => console.log('quitting'))
     await app.whenReady()
     const win = new BrowserWindow({ show: false })
     win.once('close', event => {
       event.preventDefault()
       console.log('not yet')
     })
     await win.loadURL('data:text/html,hello')
     console.log('open')
   } else app.quit()`,
)

interface Application {
  process: ChildProcess
  said: string
}
const applications: Application[] = []

function start(): Application {
  const application = {
    process: spawn(process.execPath, [program], { stdio: ['ignore', 'pipe', 'inherit'] }),
    said: '',
  }
  application.process.stdout.on('data', text => {
    application.said += text
  })
  applications.push(application)
  return application
}

const hears = (application: Application, word: string) =>
  vi.waitFor(() => expect(application.said).toContain(word), 10_000)

const hasBrowser = () => spawnSync('pgrep', ['-f', `user-data-dir=${folder}`]).status === 0

afterEach(() => {
  for (const { process } of applications) process.kill('SIGKILL')
})

test('one application runs at a time, and takes its browser along however it ends', async () => {
  const first = start()
  await hears(first, 'open')
  expect(hasBrowser()).toBe(true)

  const second = start()
  expect(await once(second.process, 'exit')).toEqual([0, null])
  await hears(first, 'started again')

  first.process.kill('SIGKILL')
  const third = start()
  await hears(third, 'open')
  third.process.kill('SIGKILL')
  await vi.waitFor(() => expect(hasBrowser()).toBe(false), 3000)
})

test('a window that stays open keeps the application running', async () => {
  const application = start()
  await hears(application, 'open')
  application.process.kill('SIGTERM')
  await hears(application, 'not yet')
  expect(application.said).not.toContain('quitting')

  application.process.kill('SIGINT')
  expect(await once(application.process, 'exit')).toEqual([0, null])
  expect(application.said).toContain('quitting')
  expect(hasBrowser()).toBe(false)
})
