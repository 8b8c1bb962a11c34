import { WebSocket } from 'ws'
import { isRecord, type JsonRecord, recordOf, recordsOf, textOf } from '#contracts/readers.ts'
import { liveAddresses } from '../addresses.ts'
import { frameTimeMs } from './history.ts'
import type { LiveConnection, RelayOptions } from './live-connection.ts'
import { type ConnectionOutcome, classifyClose, outcomeOf, TransportError } from './outcome.ts'
import { ReplayingTransport } from './replaying-transport.ts'

const CONNECT_TIMEOUT_MS = 15_000
const SCHEMA_VERSION = 'v2'
/** Above this the socket itself gives up. Smaller frames that are still too large are only skipped. */
const MAX_PAYLOAD_BYTES = 32 * 1024 * 1024
/** The relay refuses before the upgrade with the statuses of its close codes 4400 and up. */
const UPGRADE_REFUSED = /Unexpected server response: (400|401|403|429)\b/
const NOT_LIVE = 4404

/** The id of a room has more digits than a number holds. */
function withAllDigits(_key: string, value: unknown, context?: { source?: string }): unknown {
  return typeof value === 'number' && value > Number.MAX_SAFE_INTEGER ? context?.source : value
}

function parseFrame(bytes: Buffer, reviver?: typeof withAllDigits): JsonRecord | null {
  try {
    const frame: unknown = JSON.parse(bytes.toString(), reviver)
    return isRecord(frame) ? frame : null
  } catch {
    return null
  }
}

function roomIn(frame: JsonRecord): JsonRecord | undefined {
  return recordsOf(frame.messages)
    .filter(message => message.type === 'roomInfo')
    .map(message => recordOf(message.data).roomInfo)
    .findLast(isRecord)
}

/** The signing service joins the room for us and forwards its messages as JSON. Nothing is ever sent to it. */
class RelayConnection extends ReplayingTransport {
  readonly #options: RelayOptions
  #socket: WebSocket | undefined

  constructor(uniqueId: string, options: RelayOptions) {
    super(uniqueId, options)
    this.#options = options
  }

  protected async open(): Promise<void> {
    try {
      const credential = await this.#options.getCredential()
      if (this.isClosed) return
      const { param, value } =
        typeof credential === 'string' ? { param: 'apiKey', value: credential } : credential
      if (value) this.#listen(`${param}=${encodeURIComponent(value)}`)
      else this.end({ ...outcomeOf('invalid_auth'), retry: 'never', refreshKey: false })
    } catch {
      // The socket's errors quote the address, and that holds the key.
      this.end(outcomeOf('network'))
    }
  }

  protected release(): void {
    if (this.#socket?.readyState === WebSocket.CONNECTING) this.#socket.terminate()
    else this.#socket?.close(1000, 'client-close')
  }

  protected errorOf(outcome: ConnectionOutcome): Error {
    return new TransportError('ManagedConnectError', outcome)
  }

  protected refusal(reason: 'used' | 'disconnected'): Error {
    return this.errorOf(reason === 'used' ? outcomeOf('network') : classifyClose(1000))
  }

  #listen(credential: string): void {
    const query = [
      credential,
      `uniqueId=${encodeURIComponent(this.uniqueId)}`,
      `schemaVersion=${SCHEMA_VERSION}`,
      `features.schemaVersion=${SCHEMA_VERSION}`,
    ]
    const socket = new WebSocket(`${liveAddresses().relay}/?${query.join('&')}`, {
      maxPayload: MAX_PAYLOAD_BYTES,
    })
    this.#socket = socket
    const { connectTimeoutMs = CONNECT_TIMEOUT_MS } = this.#options
    this.startTimer('connect', connectTimeoutMs, () => this.end(outcomeOf('connect_timeout')))

    socket.on('open', () => this.tell('websocketConnected'))
    socket.on('message', (bytes: Buffer) => this.#onFrame(bytes))
    socket.on('close', code => this.end(classifyClose(code)))
    socket.on('error', error => {
      const status = UPGRADE_REFUSED.exec(error.message)?.[1]
      this.end(status ? classifyClose(4000 + Number(status)) : outcomeOf('network'))
    })
  }

  #onFrame(bytes: Buffer): void {
    this.heard()
    if (this.isClosed || !this.fits(bytes)) return
    // Only while we wait for the room: it makes parsing ten times as slow.
    const frame = parseFrame(bytes, this.state === 'connecting' ? withAllDigits : undefined)
    if (!frame) {
      this.report('undecodable')
      return
    }
    this.joinedAtMs ??= frameTimeMs(frame.timestamp) ?? this.clock.wallNow()

    const room = this.state === 'connecting' ? roomIn(frame) : undefined
    if (room?.isLive === true) {
      this.enterRoom(textOf(room.id))
      this.succeed()
    } else if (room) {
      this.end(classifyClose(NOT_LIVE))
    }
    this.deliver(this.translate(frame.messages))
  }
}

export function createRelayConnection(uniqueId: string, options: RelayOptions): LiveConnection {
  return new RelayConnection(uniqueId, options)
}
