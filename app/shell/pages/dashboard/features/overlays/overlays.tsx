import './overlays.css'
import { OVERLAY_HOST_NAME } from '../../../../../contracts/overlay-address.ts'
import { AddressField } from '../../../shared/controls/address-field.tsx'
import { Button } from '../../../shared/controls/button.tsx'
import { desktop } from '../../../shared/desktop-api.ts'
import { PORT } from '../../../shared/local-server.ts'
import { OverlayPreview } from '../../../shared/overlay-preview.tsx'
import { PanelHead } from '../../frame/panel-head.tsx'

/** The overlays that have a page. `id` is their address and the name of their customize window. */
const OVERLAYS = [
  { id: 'chat-feed', name: 'Chat Feed', text: 'Chat, follows, gifts and likes, row by row.' },
  { id: 'gift-feed', name: 'Gift Feed', text: 'Every gift with its picture, its giver and its worth.' },
]

export function OverlaysPanel() {
  return (
    <>
      <PanelHead title="Overlays" text="Add an address as a browser source in your broadcasting software." />
      <div class="overlay-cards">
        {OVERLAYS.map(({ id, name, text }) => {
          const address = `http://${OVERLAY_HOST_NAME}:${PORT}/${id}`
          return (
            <article class="card overlay-card" key={id}>
              <OverlayPreview path={`/${id}?preview=1`} width={720} height={405} title={`${name} preview`} />
              <div>
                <h2>{name}</h2>
                <p class="soft">{text}</p>
              </div>
              <AddressField
                label={`${name} address`}
                hideLabel
                value={address}
                copied="Overlay address copied"
              />
              <Button kind="primary" onClick={() => desktop?.openCustomize(id)}>
                Customize
              </Button>
            </article>
          )
        })}
      </div>
      <p class="hint">More overlays appear here as they are built.</p>
    </>
  )
}
