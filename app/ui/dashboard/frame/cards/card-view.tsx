import { useMemo, useState } from 'preact/hooks'
import type { CustomizeId } from '#contracts/customize-windows.ts'
import { OVERLAY_HOST_NAME } from '#contracts/overlay-address.ts'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { AddressField } from '../../../shared/controls/address-field.tsx'
import { Button, IconButton } from '../../../shared/controls/button.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { desktop } from '../../../shared/desktop-api.ts'
import { PORT } from '../../../shared/local-server.ts'
import { loadedSettings } from '../saving/loaded-settings.ts'
import { useStored } from '../saving/use-stored.ts'
import { SimulateDialog } from '../simulate/simulate-dialog.tsx'
import {
  type CardMenu,
  type CardState,
  type CardToggle,
  cardId,
  type OverlayCard,
  simulateButtonId,
} from './card.ts'
import { simulateOptions } from './card-menu.ts'
import { CardPreview, createPreviewLink } from './card-preview.tsx'

/** For a button. Beside a game the window takes seconds to come: until then, the button says that it was heard. */
export function useCustomize(overlay: CustomizeId | false) {
  const [busy, setBusy] = useState(false)

  async function open(): Promise<void> {
    if (!overlay) return
    if (!desktop) {
      toast('The customize window requires the desktop application.', 'warning')
      return
    }
    setBusy(true)
    await desktop.openCustomize(overlay).catch(() => toast('Could not open the customize window', 'error'))
    setBusy(false)
  }

  return { busy, onClick: open }
}

function Toggle({ name, toggle }: { name: string; toggle: CardToggle }) {
  const control = useStored({
    saved: isOn => `${name} ${isOn ? 'enabled' : 'disabled'}`,
    failed: 'Could not save overlay toggle',
    ...toggle,
  })
  return <Switch label={`Show ${name}`} hideLabel {...control} />
}

function Simulate({ card, menu, state }: { card: OverlayCard; menu: CardMenu; state: CardState }) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <Button
        id={simulateButtonId(card.id)}
        icon="bolt"
        title={menu.tooltip ?? 'Pick an event and see what this overlay does'}
        onClick={() => setIsOpen(true)}
      >
        Simulate event
      </Button>
      {isOpen && <SimulateDialog {...simulateOptions(card, menu, state)} onClose={() => setIsOpen(false)} />}
    </>
  )
}

export function CardView({ card }: { card: OverlayCard }) {
  const { id, name, toggle, simulate, Controls, Actions, Status } = card
  const customize = card.customize ?? card.id
  const customizing = useCustomize(customize)
  const link = useMemo(createPreviewLink, [])
  const state: CardState = { settings: loadedSettings.value ?? defaultSettings, preview: link.handle }
  return (
    <article id={cardId(id)} class="card overlay-card" aria-label={name}>
      <div>
        <header>
          <h2 class="overlay-card-name">{name}</h2>
          {Status && <Status />}
          {customize && <IconButton kind="quiet" small icon="gear" label="Customize" {...customizing} />}
          {toggle && <Toggle name={name} toggle={toggle} />}
        </header>
        <p class="soft">{card.description}</p>
      </div>
      <AddressField
        label={`${name} address`}
        hideLabel
        value={`http://${OVERLAY_HOST_NAME}:${PORT}${card.path}`}
      />
      <div class="overlay-card-body">
        <CardPreview card={card} settings={state.settings} link={link} />
        <footer>
          {Controls && <Controls {...state} />}
          <div class="row">
            {simulate && <Simulate card={card} menu={simulate} state={state} />}
            {customize && (
              <Button kind="tinted" icon="edit" {...customizing}>
                Customize
              </Button>
            )}
            {Actions && <Actions {...state} />}
          </div>
        </footer>
      </div>
    </article>
  )
}
