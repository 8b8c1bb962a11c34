import { spotifyOverlayDefaults } from '#contracts/settings/spotify-overlay.ts'
import { formEditor } from '../../shared/customize/form-editor.tsx'
import { openCustomize } from '../../shared/customize/frame.tsx'

openCustomize({
  name: 'Spotify',
  section: 'spotifyOverlay',
  preview: { path: '/spotify?customize', width: 760, height: 430 },
  ...formEditor(spotifyOverlayDefaults, [
    {
      title: 'Display',
      controls: [
        {
          kind: 'switch',
          path: 'displayOverlayPermanently',
          label: 'Display permanently',
          hint: 'When off, it shows for 10 seconds after each new song or request.',
        },
      ],
    },
    {
      title: 'Look',
      controls: [
        { kind: 'font', path: 'font', label: 'Font' },
        {
          kind: 'select',
          path: 'motion',
          label: 'Motion',
          hint: 'Low keeps to plain fades. Use it if the source is slow on stream.',
          options: { full: 'Full', low: 'Low' },
        },
      ],
    },
  ]),
})
