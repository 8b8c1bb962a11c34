import { signal } from '@preact/signals'
import { textOf } from '#contracts/readers.ts'
import { controllerOverlayDefaults } from '#contracts/settings/controller-overlay.ts'
import { openCustomize } from '../../shared/customize/frame.tsx'
import { reasonOf } from '../../shared/local-server.ts'
import { complete, reset, withActiveSlotSaved } from './draft.ts'
import { Editor } from './editor.tsx'

const padName = signal('')

addEventListener('message', ({ source, data }) => {
  if (source === frames[0] && data?.type === 'gamepad-info') padName.value = textOf(data.name)
})

const PadBadge = () =>
  padName.value ? (
    <b class="pill pad-connected">● {padName.value}, live input</b>
  ) : (
    <>◌ No controller, demo mode</>
  )

openCustomize({
  name: 'Controller Overlay',
  section: 'controllerOverlay',
  defaults: complete(controllerOverlayDefaults),
  normalize: complete,
  reset,
  // Calibration is not edited here, and may be saved by its tool while this window is open.
  previewConfig: ({ calibration: _stale, ...config }) => config,
  write: (draft, _stored, unedited) => ({ controllerOverlay: withActiveSlotSaved(draft, unedited) }),
  explainFailure: failure => `Save failed: ${reasonOf(failure, 'Unknown')}`,
  preview: { path: '/controller', width: 800, height: 600 },
  texts: { previewTitle: 'Live Preview' },
  Editor,
  PreviewNote: PadBadge,
})
