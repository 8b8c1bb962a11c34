import { shownAccounts } from '#contracts/socials/platforms.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask } from '../../../shared/local-server.ts'
import { type CardState, enabledOf, type OverlayCard } from '../../frame/cards/card.ts'
import { turnOnFirst } from '../../frame/cards/card-menu.ts'
import { jumpTo } from '../../frame/jump-to.ts'
import type { OwnTest } from '../../frame/simulate/catalog.ts'

const hasAccounts = ({ socialsOverlay }: CardState['settings']) =>
  shownAccounts(socialsOverlay.accounts).length > 0

async function testOnShow(): Promise<void> {
  try {
    const { status } = await ask('POST /socials/test')
    if (status === 'ok') toast('Socials test sent to your OBS and Studio sources', 'success')
    else toast('Turn Socials on to test it in OBS and Studio', 'warning')
  } catch {
    toast('Socials test failed', 'error')
  }
}

const showAccounts = ({ preview, settings }: CardState): OwnTest => ({
  icon: '🔗',
  label: 'Show my accounts',
  hint: 'Plays the reveal in the preview',
  run() {
    preview.tell({ type: 'demo-start' })
    void testOnShow()
    if (!settings.socialsOverlay.enabled) return turnOnFirst('Socials')
    const whose = hasAccounts(settings) ? 'Your accounts' : 'Sample accounts'
    return { tone: 'is-good', text: `${whose} show in the preview.` }
  },
})

function SampleNote({ settings }: CardState) {
  if (hasAccounts(settings)) return null
  return <p class="hint">Sample accounts shown. Add yours in Stream Tools.</p>
}

function ToEditor() {
  const open = () =>
    jumpTo({
      panel: 'chattools',
      tool: 'socials',
      card: 'stream-tools-socials',
      focus: 'socials-overlay-shortcut',
    })
  return (
    <Button id="ov-socials-stream-tools-btn" onClick={open}>
      Accounts & timing
      <Glyph name="forward" />
    </Button>
  )
}

export const socialsCard: OverlayCard = {
  id: 'socials',
  order: 150,
  name: 'Socials',
  description:
    'Shows where viewers can find you, on a timer or all the time, rolling through the accounts you add in Stream Tools.',
  path: '/socials',
  // The badge finds its corner in a source of any size; in a small one it can be read on a card.
  preview: { query: '?preview=1', shape: { width: 608, height: 384 } },
  toggle: enabledOf('socialsOverlay'),
  simulate: {
    hint: 'It plays in the preview and on your stream.',
    lead: [],
    extras: card => [showAccounts(card)],
    showAll: false,
  },
  Controls: SampleNote,
  Actions: ToEditor,
}
