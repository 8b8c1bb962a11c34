import { once } from 'node:events'
import { createServer } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { networkInterfaces } from 'node:os'
import { expect, onTestFinished, test } from 'vitest'
import { call } from '#test/http-call.ts'
import { findFreePort } from '#test/programs.ts'
import { holdSecondAddress } from './second-address.ts'

const hasSecondAddress = Object.values(networkInterfaces())
  .flat()
  .some(network => network?.address === '::1')

async function startHolding() {
  const port = await findFreePort()
  const server = createServer((_request, response) => response.end(`listening: ${server.listening}`))
  onTestFinished(() => void server.close())
  const second = await holdSecondAddress(server, port)
  const answer = call(port, '/', { host: '::1' })
  answer.catch(() => {})
  await once(second!, 'connection')
  return { port, server, second: second!, answer }
}

test.runIf(hasSecondAddress)('nobody is answered there before the server has its own address', async () => {
  const { port, server, answer } = await startHolding()
  // Asked later, so that it would come later.
  const witness = createServer((_request, response) => response.end()).listen(0, '127.0.0.1')
  onTestFinished(() => void witness.close())
  await once(witness, 'listening')
  await call((witness.address() as AddressInfo).port, '/')
  server.listen(port, '127.0.0.1')
  expect(await answer).toMatchObject({ body: 'listening: true' })
})

test.runIf(hasSecondAddress)('who came early gets an answer even if the server gets no address', async () => {
  const { port, server, second, answer } = await startHolding()
  const impatient = connect(port, '::1')
  const [itsEnd] = await once(second, 'connection')
  impatient.resetAndDestroy()
  await new Promise(resolve => itsEnd.on('close', resolve))
  server.close()
  expect(await answer).toMatchObject({ body: 'listening: false' })
})
