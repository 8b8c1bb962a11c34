import { signal } from '@preact/signals'
import { render } from 'preact'
import { Button } from '../../../shared/controls/button.tsx'
import type { OverlayCard } from './card.ts'
import { CardView } from './card-view.tsx'

const heard = signal('nothing')

/** A card that talks with its preview. */
const card: OverlayCard = {
  id: 'echo',
  order: 0,
  name: 'Echo',
  description: 'Says what its page has said.',
  path: '/echo' as never,
  customize: false,
  preview: {
    shape: { width: 300, height: 100 },
    label: () => `Heard ${heard.value}`,
    onLoad: preview => preview.tell({ type: 'demo-start' }),
    messages: {
      echo: ({ text }) => {
        heard.value += `, ${text}`
      },
    },
  },
  Actions: ({ preview }) => (
    <>
      <Button onClick={() => preview.tell({ type: 'mute' })}>Mute</Button>
      <Button onClick={preview.reload}>Refresh</Button>
    </>
  ),
}

render(<CardView card={card} />, document.body)
