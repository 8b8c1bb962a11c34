import { generateKeyPairSync, sign, X509Certificate } from 'node:crypto'

/** One element of DER, the encoding of certificates. None of ours is longer than 65535 bytes. */
function element(tag: number, ...contents: Buffer[]): Buffer {
  const body = Buffer.concat(contents)
  const { length } = body
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255]
  return Buffer.concat([Buffer.of(tag, ...size), body])
}

const sequence = (...contents: Buffer[]) => element(0x30, ...contents)
const objectId = (hex: string) => element(0x06, Buffer.from(hex, 'hex'))
const time = (text: string) => element(0x17, Buffer.from(text))

/** Signed by itself, for a browser that was told to take any. So no key has to lie in the repository. */
export function createCertificate(): { key: string; cert: string } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const ecdsaWithSha256 = sequence(objectId('2a8648ce3d040302'))
  const commonName = sequence(
    element(0x31, sequence(objectId('550403'), element(0x0c, Buffer.from('loopback')))),
  )
  const claims = sequence(
    element(0xa0, element(0x02, Buffer.of(2))),
    element(0x02, Buffer.of(1)),
    ecdsaWithSha256,
    commonName,
    sequence(time('200101000000Z'), time('491231000000Z')),
    commonName,
    publicKey.export({ type: 'spki', format: 'der' }),
  )
  const signature = element(0x03, Buffer.of(0), sign('sha256', claims, privateKey))
  return {
    key: String(privateKey.export({ type: 'pkcs8', format: 'pem' })),
    cert: String(new X509Certificate(sequence(claims, ecdsaWithSha256, signature))),
  }
}
