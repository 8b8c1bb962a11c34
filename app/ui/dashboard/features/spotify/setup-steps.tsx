import { spotifyRedirectUri } from '#contracts/features/spotify.ts'
import { AddressField } from '../../../shared/controls/address-field.tsx'
import { Button } from '../../../shared/controls/button.tsx'
import { PORT } from '../../../shared/local-server.ts'
import { openLink } from '../../../shared/open-link.ts'

const DEVELOPER_SITE = 'https://developer.spotify.com/dashboard'

/** How to come by a Client ID. */
export const SetupSteps = () => (
  <ol class="stack spotify-setup" aria-label="Setup">
    <li>You need Spotify Premium: Spotify lets no other account run an app or add to its queue.</li>
    <li>
      <p>On Spotify's developer site, create an app and tick “Web API”.</p>
      <Button small onClick={() => openLink(DEVELOPER_SITE)}>
        Open the developer site
      </Button>
    </li>
    <li>
      <p>Add this address to the app's Redirect URIs, exactly as it stands, and save.</p>
      <AddressField label="Redirect address" hideLabel value={spotifyRedirectUri(PORT)} />
    </li>
    <li>Paste the app's Client ID below and press Connect. Zintra needs no client secret.</li>
  </ol>
)
