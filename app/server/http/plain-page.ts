import type { Response } from 'express'
import { refuseFraming } from './caller-guard.ts'

/** What the streamer's own browser shows when it comes to an address that is no overlay. `html` is written as it is. */
export function sendPlainPage(response: Response, title: string, html: string): void {
  refuseFraming(response)
  response.set('cache-control', 'no-store').type('html')
  response.send(`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="color-scheme" content="light dark">
<title>${title}</title>
<body style="margin: 30vh 24px; font: 18px system-ui, sans-serif; text-align: center">
<h1>${title}</h1>
${html}`)
}
