import { socialsOverlayDefaults } from '#contracts/settings/socials-overlay.ts'
import { lookOf } from '#contracts/socials/look.ts'
import { openCustomize } from '../../shared/customize/frame.tsx'
import { LookEditor, SampleNote } from './look-editor.tsx'

openCustomize({
  name: 'Socials',
  section: 'socialsOverlay',
  defaults: socialsOverlayDefaults,
  write: draft => ({ socialsOverlay: lookOf(draft) }),
  reset: draft => ({ ...draft, ...lookOf(socialsOverlayDefaults) }),
  preview: { path: '/socials?customize', width: 800, height: 600 },
  texts: {
    previewNote: '800 × 600, the default OBS and Studio source. Updates live.',
    hint: 'Preview updates live. OBS sources update after saving.',
  },
  Editor: LookEditor,
  BelowPreview: SampleNote,
})
