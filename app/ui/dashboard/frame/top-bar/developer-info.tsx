import './developer-info.css'
import { eventApiDefaults } from '#contracts/settings/event-api.ts'
import { Dialog } from '../../../shared/controls/dialog.tsx'
import { PORT } from '../../../shared/local-server.ts'
import { loadedSettings } from '../saving/loaded-settings.ts'

const endpoint = (port: number) => `ws://127.0.0.1:${port}/`

const EVENTS = ['chat', 'gift', 'share', 'follow', 'like', 'roomUser', 'subscribe', 'member']

const browserExample = (port: number) => `<pre id="log"></pre>
<script>
  const log = text => (document.getElementById('log').textContent += text + '\\n')

  function connect() {
    const socket = new WebSocket('${endpoint(port)}')
    socket.onopen = () => log('Connected')
    socket.onerror = () => log('Connection failed')
    socket.onclose = () => {
      log('Disconnected')
      setTimeout(connect, 1000)
    }
    socket.onmessage = message => {
      const { event, data } = JSON.parse(message.data)
      log(event + ' ' + data?.uniqueId + ' ' + JSON.stringify(data))
    }
  }

  addEventListener('load', connect)
</script>`

const sections = (port: number): Array<{ title: string; text?: string; code?: string; notes?: string[] }> => [
  {
    title: 'Endpoint',
    text: 'From a program on this computer, open a WebSocket to this address.',
    code: endpoint(port),
  },
  {
    title: 'Message format',
    text: 'Every message is JSON with an event name and the raw TikTok LIVE payload.',
    code: JSON.stringify({ event: 'chat', data: {} }, null, 2),
  },
  {
    title: 'Browser example',
    text: 'This is a raw WebSocket endpoint, not Socket.IO. This browser example reconnects if Zintra is not running yet or restarts during a stream.',
    code: browserExample(port),
  },
  {
    title: 'Important notes',
    notes: [
      'Zintra must be running on the same computer.',
      'The TikTok account must be connected in Zintra.',
      `Port ${port} is the Event API port.`,
      `Zintra dashboard port ${PORT} is not the Event API port.`,
      'Inbound WebSocket messages are ignored. This is receive-only.',
      'Clients should read the fields they need and ignore unknown fields.',
      `If another app is already using port ${port}, free the port or change Zintra settings.`,
    ],
  },
]

export function DeveloperInfo({ onClose }: { onClose(): void }) {
  const { enabled, port } = loadedSettings.value?.eventApi ?? eventApiDefaults
  return (
    <Dialog
      title="For developers..."
      kicker="Local Event API"
      text="Build apps, games, and widgets that listen to Zintra's TikTok live events."
      size="large"
      class="developer-info"
      closeLabel="Close developer info"
      onClose={onClose}
      footer={
        <p class="hint">
          Zintra Create webhooks are separate: those make outbound localhost HTTP requests when creator rules
          fire. The Event API is a receive-only WebSocket stream for third-party clients.
        </p>
      }
    >
      <section>
        <h3>Zintra Event API</h3>
        <p>While Zintra runs, any program on this computer can read your live events here.</p>
        {!enabled && <p class="notice">The Event API is switched off in Zintra's settings.</p>}
      </section>
      {sections(port).map(({ title, text, code, notes }) => (
        <section key={title}>
          <h3>{title}</h3>
          {text && <p>{text}</p>}
          {code && <pre>{code}</pre>}
          {notes && (
            <ul>
              {notes.map(note => (
                <li key={note}>{note}</li>
              ))}
            </ul>
          )}
        </section>
      ))}
      <section>
        <h3>Events</h3>
        <p>Zintra currently broadcasts these event names.</p>
        <div class="pills">
          {EVENTS.map(name => (
            <code class="pill" key={name}>
              {name}
            </code>
          ))}
        </div>
      </section>
    </Dialog>
  )
}
