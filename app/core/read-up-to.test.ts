import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { gzipSync } from 'node:zlib'
import { expect, onTestFinished, test } from 'vitest'
import { readJson } from './read-up-to.ts'

test('an answer that unpacks to far more than it weighs is not read to its end', async () => {
  const bomb = gzipSync(JSON.stringify('x'.repeat(100_000_000)))
  const server = createServer((_request, response) => {
    response.writeHead(200, { 'content-encoding': 'gzip' }).end(bomb)
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close().closeAllConnections())
  await once(server, 'listening')
  const response = await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
  await expect(readJson(response)).rejects.toThrow('the answer is too large')
})
