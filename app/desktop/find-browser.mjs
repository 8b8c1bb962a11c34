// Plain JavaScript without dependencies: also read before anything is installed.
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const COMMANDS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']

const PROGRAMS = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ...[process.env.ProgramFiles, process.env['ProgramFiles(x86)'], process.env.LOCALAPPDATA]
    .filter(folder => folder !== undefined)
    .flatMap(folder => [
      join(folder, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
      join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe'),
    ]),
]

/** What else every browser of ours is started with, as a JSON list: a test's way in. */
export const extraFlags = () => JSON.parse(process.env.ZINTRA_BROWSER_FLAGS ?? '[]')

/** The program of the Chromium-family browser on this machine; `ZINTRA_BROWSER` names another one. */
export function findBrowser() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return [
    process.env.ZINTRA_BROWSER ?? '',
    ...COMMANDS.flatMap(name => folders.map(folder => join(folder, name))),
    ...PROGRAMS,
  ].find(existsSync)
}
